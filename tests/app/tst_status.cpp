/*
 * Checks the texts of the status bar: the count of shown or selected items, the name of the opened
 * file and the work under way. The tests change the library and the state directly, then read the
 * view model or look for the text in the window.
 */
#include "app/window_test.h"

namespace {

class Status : public WindowTest {
protected:
    StatusViewModel &view = *session.root().status();
};

} // namespace

TEST_F(Status, CountsWhatIsShownOrSelected)
{
    EXPECT_EQ(view.count(), "0 items");
    const QUuid a = addItem();
    EXPECT_EQ(view.count(), "1 item");
    const QUuid b = addItem();
    hand().item("2 items");
    // The third id belongs to no item, so it isn't counted: three ids give "2 selected".
    services.state.select({a, b, QUuid::createUuid()}, a);
    hand().item("2 selected");
    services.state.setMode({WorkspaceMode::costs});
    EXPECT_EQ(view.count(), "2 selected");
    services.state.select({}, std::nullopt);
    EXPECT_EQ(view.count(), "");

    services.state.openAsset(a, {a, b});
    EXPECT_EQ(view.count(), "");
    EXPECT_EQ(view.fileName(), item(a).filename());
    hand().item("Reveal in Files");
}

TEST_F(Status, TellsWhatIsRunning)
{
    EXPECT_EQ(view.work(), "");
    GenerationJob job(std::nullopt, GenerationRequest());
    services.store.library()->edit([&](Edit &edit) { edit.insert(job); });
    hand().item("1 generating");
    const auto copying = services.store.begin(LibraryStore::Work::Export);
    hand().item("Copying files");
    const auto import = services.store.begin(LibraryStore::Work::Import);
    services.store.setImportDetail("3 of 20");
    hand().item("3 of 20");
    // One line tells of all work. The import's detail has taken the place of both the copying and
    // the running job.
    EXPECT_FALSE(hand().shows("1 generating"));
}
