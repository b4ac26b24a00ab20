/*
 * Uses the browser of sequences through its window, with real clicks and keys: starting a new
 * sequence or storyboard, and renaming from the button and from the menu. Each test checks the
 * outcome in the store, not just on the screen.
 */
#include "sequences/sequence_browser_view_model.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "ui/view_test.h"

namespace {

class SequenceBrowserView : public ViewTest {
protected:
    SequenceBrowserView()
        : ViewTest(&browser)
    {
        waited(services.store.openWorkspace(folder.filePath("Pelora")));
        services.state.setMode({WorkspaceMode::sequences});
        show("CardBrowserView { anchors.fill: parent; view: window.notes }", "import Pelora.Gallery");
    }
    // The window shows the view model and must be gone before the members below are destroyed,
    // which happens ahead of the base class.
    ~SequenceBrowserView() override { window.reset(); }

    const Rows<ClipSequence> &sequences() const { return services.store.tables().sequences.rows(); }

    const WorkspaceFolder folder;
    Services services{folder.filePath("settings")};
    int planned = 0;
    // Counts the requests for a storyboard and doesn't start one.
    SequenceBrowserViewModel browser{services.shell, [this] { ++planned; }};
};

} // namespace

TEST_F(SequenceBrowserView, NewOnesBeginAboveTheCardsToo)
{
    hand().item("No sequences here yet");
    // The first click already makes the sequence; the second must not make another.
    hand().doubleClick("New Sequence", [&] { EXPECT_EQ(sequences().size(), 1); });
    EXPECT_EQ(sequences().size(), 1);
    // Making a sequence has opened it, so the test goes back to the browser.
    services.state.setMode({WorkspaceMode::sequences});
    hand().item("Sequence 1");
    hand().click("New Storyboard…");
    EXPECT_EQ(planned, 1);
    hand().click("New Sequence");
    EXPECT_EQ(sequences().size(), 2);
}

TEST_F(SequenceBrowserView, NamesAreTakenFromTheKeyboard)
{
    services.savedSequences.createSequence({}, {});
    hand().click("Rename");
    hand().type("The crossing"); // while the panel still fades in
    hand().item("Rename Sequence");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(hand().vanishes("Rename Sequence"));
    EXPECT_EQ(sequences().first()->title, "The crossing");

    hand().click("The crossing", Qt::RightButton);
    hand().click("Rename…");
    hand().type("Home");
    hand().item("Rename Sequence");
    // Goes on after the panel has appeared: the text typed early must neither be lost nor be
    // replaced, so both parts form "Home again".
    hand().type(" again");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(hand().vanishes("Rename Sequence"));
    EXPECT_EQ(sequences().first()->title, "Home again");
}
