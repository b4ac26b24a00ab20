#include "app/window_test.h"

namespace {

// An empty library, to which the test adds items.
class KeyboardWindow : public WindowTest {
protected:
    KeyboardWindow() { session.window()->resize(1360, 880); }

    WorkspaceState &state = services.state;
};

} // namespace

TEST_F(KeyboardWindow, TabPassesThroughTheSearchFieldWithoutSearching)
{
    const QUuid id = addItem();
    state.openAsset(id, {id});
    const QQuickItem &field = hand().item("Search media");
    for (int stop = 0; stop < 100 && !field.hasActiveFocus(); ++stop)
        hand().key(Qt::Key_Tab);
    EXPECT_TRUE(field.hasActiveFocus());
    EXPECT_EQ(state.mode().id, id);
    hand().type("1");
    EXPECT_EQ(state.mode().kind, WorkspaceMode::searchResults);
    EXPECT_EQ(state.filter().search, "1");
}
