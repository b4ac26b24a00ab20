/*
 * Takes contact sheets through their life in the window: made from a selection, renamed, opened,
 * moved to the trash and restored. The tests change pages by clicks or through the shared
 * workspace state, then read mode() to see which page they are on.
 */
#include "app/window_test.h"

namespace {

class SheetsInTheWindow : public WindowTest {
protected:
    SheetsInTheWindow() { session.window()->resize(1360, 880); }

    WorkspaceMode::Kind mode() const { return services.state.mode().kind; }
    // Looks up the first row on each call, so a sheet must exist, and a new title is seen at once.
    const ContactSheet &sheet() const { return *services.store.tables().contactSheets.rows().first(); }
};

} // namespace

TEST_F(SheetsInTheWindow, SelectedItemsAreComparedAndTheirSheetIsKept)
{
    const QUuid one = addItem(), other = addItem(), trashed = addItem([](Asset &asset) { asset.deletedAt = Date::now(); });
    // An item in the trash doesn't count: one live item beside it offers no comparison, two do.
    services.state.select({one, trashed}, one);
    EXPECT_FALSE(hand().shows("Compare"));
    services.state.select({one, other, trashed}, one);
    hand().click("Compare");
    EXPECT_EQ(services.state.mode().sheet, (ContactSheetSource{ContactSheetSource::saved, {sheet().id}}));

    hand().click("Contact Sheets");
    EXPECT_EQ(mode(), WorkspaceMode::contactSheets);
    hand().click("Rename");
    hand().item("Rename Contact Sheet");
    hand().type("Foxes");
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes("Rename Contact Sheet"));
    EXPECT_EQ(sheet().title, "Foxes");
    hand().click("Foxes");
    EXPECT_EQ(mode(), WorkspaceMode::contactSheet);
}

TEST_F(SheetsInTheWindow, ADoubleClickOnASheetOpensNothingOnIt)
{
    const QUuid id = services.savedSheets.createContactSheet({addItem(), addItem()}, {}).id;
    services.savedSheets.renameContactSheet(id, "Foxes");
    services.state.setMode({WorkspaceMode::contactSheets});
    // Looking for "2 items" waits for the opened sheet, so that the second click falls on it and
    // not on the list.
    hand().doubleClick("Foxes", [&] { hand().item("2 items"); });
    EXPECT_EQ(mode(), WorkspaceMode::contactSheet);
}

TEST_F(SheetsInTheWindow, TheTrashShowsSheetsOnlyIfItHoldsOne)
{
    services.savedSheets.createContactSheet({addItem(), addItem()}, {});
    services.state.setMode({WorkspaceMode::contactSheets});
    // The trash holds no sheet yet, so the page of sheets gives way to the gallery. Further down,
    // with one sheet deleted, the same click stays with the sheets.
    hand().click("Trash");
    EXPECT_EQ(mode(), WorkspaceMode::gallery);
    EXPECT_TRUE(vanishes("Contact Sheets"));
    services.state.setMode({WorkspaceMode::costs});
    hand().click("Gallery"); // it is there without other tabs, too
    EXPECT_EQ(mode(), WorkspaceMode::gallery);

    hand().click("Inbox");
    hand().click("Contact Sheets");
    hand().click("Delete contact sheet");
    hand().click("Move to Trash");
    hand().item("No contact sheets here yet");
    hand().click("Trash");
    EXPECT_EQ(mode(), WorkspaceMode::contactSheets);
    hand().click("Restore");
    hand().item("No contact sheets in Trash");
}

TEST_F(SheetsInTheWindow, AHiddenPageAsksForNoSheetThatHasGone)
{
    session.window()->resize(1360, 880);
    const QUuid id = services.savedSheets.createContactSheet({addItem(), addItem()}, {}).id;
    services.savedSheets.renameContactSheet(id, "Foxes");
    services.state.setMode({WorkspaceMode::contactSheets});
    hand().item("Foxes");
    services.state.setMode({WorkspaceMode::gallery});
    ASSERT_TRUE(vanishes("Foxes"));
    services.savedSheets.deleteContactSheet(id);
    services.savedSheets.deletePermanently(id);
    // The hidden page is laid out anew after its sheet is gone. Settling before it is shown again
    // gives that work time to happen.
    session.window()->resize(1000, 660); // another number of sheets side by side
    ASSERT_TRUE(hand().settles());
    services.state.setMode({WorkspaceMode::contactSheets});
    hand().item("No contact sheets here yet");
}
