/*
 * Tests how the main window follows a change of place, mode, filter or search, and how its columns
 * fit and can be resized. Most tests set the shared WorkspaceState directly or through the pages,
 * then compare the title, the composer's project, the mode and the filter. Others work the real
 * window with the mouse. The fixture's references all lead to the objects the window itself uses,
 * so a change made through one shows in the others.
 */
#include "app/window_test.h"

namespace {

class LibraryViewTest : public WindowTest {
protected:
    NavigationViewModel &view = *session.root().navigation();
    const ComposerState &composer = session.root().composer()->state();
    WorkspaceState &state = services.state;
};

} // namespace

TEST_F(LibraryViewTest, NamesItsPlace)
{
    const QUuid project = services.projects.createProject(u"Harbour film"_s);
    const struct {
        Place location;
        const char *title;
    } cases[] = {{Place::inbox, "Inbox"}, {Place::all, "All Media"}, {Place::recent, "Recent"}, {Place::favorites, "Favorites"},
        {Place::trash, "Trash"}, {QUuid::createUuid(), "All Media"}, {project, "Harbour film"}};
    // The random id belongs to no project. It is titled All Media and leaves the composer without
    // a project, as do the fixed places. Just the last case sets one.
    for (const auto &[location, title] : cases) {
        services.pages.changeLocation(location);
        EXPECT_EQ(view.title(), QLatin1String(title));
        EXPECT_EQ(composer.projectID().has_value(), location == Place(project)) << "results go where the window is";
    }
    services.projects.renameProject(project, u"Lighthouse"_s);
    EXPECT_EQ(view.title(), u"Lighthouse"_s);
    state.setMode({WorkspaceMode::savedReferences});
    EXPECT_EQ(view.title(), u"Global References"_s);
}

TEST_F(LibraryViewTest, ShowsTheSameKindOfThingsInAnotherPlace)
{
    // The test registers two pages of its own. The first lists the things of a place and the
    // second lies under it, which is why a change of place is expected to lead from an open
    // sequence to the list of sequences.
    services.pages.add({.mode = WorkspaceMode::sequences, .listsPlace = [] { return true; }});
    services.pages.add({.mode = WorkspaceMode::sequence, .under = [] { return WorkspaceMode::sequences; }});
    const ContactSheetSource sheet{ContactSheetSource::saved, {QUuid::createUuid()}};
    const struct {
        const char *what;
        std::function<void()> open;
        WorkspaceMode::Kind after;
    } cases[] = {
        {"search results", [&] { state.setMode({WorkspaceMode::searchResults}); }, WorkspaceMode::gallery},
        {"an item", [&] { state.openAsset(QUuid::createUuid(), {}); }, WorkspaceMode::gallery},
        {"a contact sheet", [&] { state.openContactSheet(sheet); }, WorkspaceMode::contactSheets},
        {"an item of a contact sheet",
            [&] {
                state.openContactSheet(sheet);
                state.openAsset(QUuid::createUuid(), {});
            },
            WorkspaceMode::contactSheets},
        {"a sequence",
            [&] {
                state.setMode({WorkspaceMode::sequence, QUuid::createUuid()});
            },
            WorkspaceMode::sequences},
    };
    for (const auto &[what, open, after] : cases) {
        state.setMode({});
        open();
        // A change of place is to keep the sort order and drop the rest: from Inbox, rating 3 and
        // sort by name, just Favorites and sort by name remain. The selection and the inspected
        // item go as well.
        state.setFilter({.location = Place::inbox, .minimumRating = 3, .sort = GallerySort::name});
        state.select({QUuid::createUuid()}, QUuid::createUuid());
        services.pages.changeLocation(Place::favorites);
        EXPECT_EQ(state.mode(), WorkspaceMode{after}) << what;
        EXPECT_EQ(state.filter(), (GalleryFilter{.location = Place::favorites, .sort = GallerySort::name})) << what;
        EXPECT_TRUE(state.selection().isEmpty() && !state.inspectedID()) << what;
    }
}

TEST_F(LibraryViewTest, AColumnCanBeTakenBesideItsEdge)
{
    session.window()->resize(1360, 880);
    hand().settles();
    const QQuickItem &sidebar = hand().item("Sidebar");
    const double width = sidebar.width();
    for (const int beside : {-2, 0, 6}) {
        for (const int way : {-15, 15}) {
            // The edge is measured anew for each drag, because the one before has moved it. A drag
            // 15 to the left gives width - 15 and the next, to the right, restores width, so each
            // offset starts from the same layout.
            const QPoint edge = sidebar.mapToScene({sidebar.width(), 300}).toPoint() + QPoint(beside, 0);
            QTest::mousePress(session.window(), Qt::LeftButton, {}, edge);
            QTest::mouseMove(session.window(), edge + QPoint(way, 0));
            QTest::mouseRelease(session.window(), Qt::LeftButton, {}, edge + QPoint(way, 0));
            hand().settles();
            EXPECT_EQ(sidebar.width(), way < 0 ? width - 15 : width) << beside;
        }
    }
}

TEST_F(LibraryViewTest, EverythingFitsIntoHalfOfAScreen)
{
    for (const int width : {720, 640}) {
        session.window()->resize(width, 800);
        hand().settles();
        const QQuickItem &inspector = hand().item("Nothing selected");
        // The right edge of the inspector's text, in window coordinates, must not lie beyond the
        // window.
        EXPECT_LE(inspector.mapToScene({inspector.width(), 0}).x(), width);
        hand().click("Contact Sheets");
        EXPECT_EQ(state.mode().kind, WorkspaceMode::contactSheets) << width;
        hand().click("Gallery");
        EXPECT_GE(hand().item("Search media").width(), 80) << width;
        EXPECT_EQ(hand().tabFaults(), QStringList()) << width;
        hand().click("Show or hide the Inspector");
        EXPECT_TRUE(hand().vanishes("INSPECTOR"));
        // Brings the inspector back, as the next width looks for its text again.
        hand().click("Show or hide the Inspector");
    }
}

TEST_F(LibraryViewTest, GoesFromHistoryToAnotherPlaceAsAWhole)
{
    session.window()->resize(1360, 880);
    const QUuid project = services.projects.createProject(u"Harbour film"_s);
    services.store.library()->edit([&](Edit &edit) {
        // The job has a comparison id and a project. The Contact Sheet button clicked in the
        // history is expected to lead to that project.
        edit.insert(GenerationJob(project, GenerationRequest{.prompt = "A fox", .comparisonID = QUuid::createUuid()}));
    });
    state.inspect(item(addItem()));
    // Set before the history is opened, because a search set in the gallery changes the mode to
    // the search results, as FollowsTheSearch shows. Place and search must both be gone
    // afterwards, with the project alone in the filter.
    state.setFilter({.location = Place::inbox, .search = u"fox"_s});
    state.setMode({WorkspaceMode::activity});
    hand().click("Contact Sheet");
    EXPECT_EQ(state.mode().kind, WorkspaceMode::contactSheet);
    EXPECT_EQ(state.filter(), GalleryFilter{.location = project});
    EXPECT_TRUE(state.selection().isEmpty());
    EXPECT_EQ(composer.projectID(), project) << "results go where the window is";
}

TEST_F(LibraryViewTest, LeavesAnItemWithTheKeysOfATab)
{
    // No asset has this id, so the keys must also lead away from an item that can't be found.
    state.openAsset(QUuid::createUuid(), {});
    services.commands.press(u"Ctrl+1"_s);
    EXPECT_EQ(state.mode().kind, WorkspaceMode::gallery);
    services.commands.press(u"Ctrl+2"_s);
    EXPECT_EQ(state.mode().kind, WorkspaceMode::contactSheets);
}

TEST_F(LibraryViewTest, LeavesAProjectThatIsGone)
{
    services.pages.changeLocation(services.projects.createProject(u"Harbour film"_s));
    // Undoing the creation removes the project while the window is in it, so the place has to fall
    // back to Inbox.
    waited(services.undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(state.filter().location, Place::inbox);
    EXPECT_EQ(view.title(), u"Inbox"_s);
}

TEST_F(LibraryViewTest, FollowsTheSearch)
{
    // Changes the search in a copy of the current filter, so its other settings stay, and returns
    // the mode that results. The gallery and the search results follow the search, while the
    // history stays open.
    const auto search = [&](const QString &text) {
        GalleryFilter filter = state.filter();
        filter.search = text;
        state.setFilter(filter);
        return state.mode().kind;
    };
    EXPECT_EQ(search(u"fox"_s), WorkspaceMode::searchResults);
    EXPECT_EQ(search({}), WorkspaceMode::gallery);
    state.setMode({WorkspaceMode::activity});
    EXPECT_EQ(search(u"fox"_s), WorkspaceMode::activity);
}
