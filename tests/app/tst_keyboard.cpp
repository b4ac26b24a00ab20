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

TEST_F(KeyboardWindow, AMenuOpenedByKeyHasItsFirstEntryChosen)
{
    const auto chosen = [&](const QString &entry) {
        return QTest::qWaitFor([&] { return hand().item(entry).property("highlighted").toBool(); });
    };
    hand().key(Qt::Key_F, Qt::AltModifier);
    // A screen reader passes the press of Alt on only when it has looked at it, and by then the menu is open.
    QTest::keyPress(session.window(), Qt::Key_Alt, Qt::AltModifier);
    QTest::keyRelease(session.window(), Qt::Key_Alt);
    EXPECT_TRUE(chosen("New Project…"));
    hand().key(Qt::Key_E, Qt::AltModifier);
    EXPECT_TRUE(chosen("About Undo and Redo…"));
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("About Undo and Redo…"));
    hand().click("File");
    EXPECT_FALSE(hand().item("New Project…").property("highlighted").toBool());
}
