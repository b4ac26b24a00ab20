/*
 * Works the sidebar by mouse, keyboard and view model, and compares what it lists and lights with
 * the state behind it. A click or an arrow key changes the location in the state's filter, and the
 * selected row follows from that location or from the page that is shown. Projects are made,
 * renamed and archived through the same store, so the lists and counts have to follow without a
 * reload.
 */
#include "app/window_test.h"
#include "base/text.h"

namespace {

class Sidebar : public WindowTest {
protected:
    QString addProject(const QString &name) { return uuidText(services.projects.createProject(name)); }
    QString location() const { return services.state.filter().location.text(); }

    SidebarViewModel &view = *session.root().sidebar();
};

} // namespace

TEST_F(Sidebar, ListsProjectsWithWhatTheyHold)
{
    hand().item("Create a project to begin.");
    const QString a = addProject("Album");
    const QString b = addProject("Boats");
    const QUuid id = addItem([&](Asset &asset) { asset.projectID = uuidFrom(b); });
    // Joins each name with its count, so “Boats1” is the project Boats with one item.
    const auto rows = [&](ProjectList &list) {
        QStringList rows;
        for (int row = 0; row < list.count(); ++row)
            rows << list.index(row).data(ProjectList::Name).toString() + list.index(row).data(ProjectList::ItemCount).toString();
        return rows.join(u' ');
    };
    EXPECT_EQ(rows(*view.projects()), "Album0 Boats1");
    services.curation.trash({id});
    // What is in the trash no longer counts, though the item still belongs to the project.
    EXPECT_EQ(rows(*view.projects()), "Album0 Boats0");

    services.projects.archiveProject(*uuidFrom(a), true);
    EXPECT_EQ(rows(*view.projects()) + " / " + rows(*view.archived()), "Boats0 / Album0");
    EXPECT_FALSE(hand().shows("Album"));
    // Archived projects are hidden until their section is opened.
    hand().click("Archived");
    hand().click("Album");
    EXPECT_EQ(view.selected(), a);
    services.projects.archiveProject(*uuidFrom(a), false);
    EXPECT_EQ(rows(*view.projects()) + " / " + rows(*view.archived()), "Album0 Boats0 / ");
    EXPECT_FALSE(hand().shows("Create a project to begin."));
}

TEST_F(Sidebar, ArrowKeysStepThroughPlacesAndProjects)
{
    const QString archived = addProject("Album");
    const QString project = addProject("Boats");
    services.projects.archiveProject(*uuidFrom(archived), true);
    hand().click("Inbox");
    hand().key(Qt::Key_Up);
    EXPECT_EQ(location(), "inbox");
    // The project comes twice because the last row is the end: another Down stays there. The
    // archived project is passed over.
    for (const QString &next : {QString("all"), QString("recent"), QString("favorites"), QString("trash"), project, project}) {
        hand().key(Qt::Key_Down);
        EXPECT_EQ(location(), next);
    }
    view.open(archived);
    // An archived project is not among the rows that the arrow keys step through, so they lead
    // nowhere from it.
    hand().key(Qt::Key_Up);
    EXPECT_EQ(location(), archived);
}

TEST_F(Sidebar, TabLeadsToThePagesThatTheArrowKeysPass)
{
    hand().click("Inbox");
    // Each round starts from the row that the last one left focused, so one Tab is enough to reach
    // the next page.
    for (const auto page : {WorkspaceMode::activity, WorkspaceMode::savedReferences}) {
        hand().key(Qt::Key_Tab);
        hand().key(Qt::Key_Return);
        EXPECT_EQ(services.state.mode().kind, page);
        EXPECT_TRUE(hand().item(WorkspaceMode{page}.title()).hasActiveFocus());
    }
    // Down goes on from the last place, Inbox, and not from the page: it leaves the page and opens
    // “all”.
    hand().key(Qt::Key_Down);
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
    EXPECT_EQ(location(), "all");
}

TEST_F(Sidebar, TabLeadsToArchivedProjects)
{
    const QString project = addProject("Album");
    services.projects.archiveProject(*uuidFrom(project), true);
    // Focused without a click, which would open the sheet for a new project.
    hand().item("New Project · Ctrl+N").forceActiveFocus(Qt::TabFocusReason);
    hand().key(Qt::Key_Tab);
    // The first Tab lands on the heading of the archived projects, which Return opens; the next
    // Tab reaches the project.
    hand().key(Qt::Key_Return);
    hand().item("Album");
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Menu);
    hand().item("Unarchive Project");
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("Unarchive Project"));
    // Opening the menu of a row must not go to that row.
    EXPECT_EQ(location(), "inbox");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(location(), project);
    // Return on a row goes there first. Only when it is already shown does Return rename it.
    hand().key(Qt::Key_Return);
    hand().item("Rename Project");
}

TEST_F(Sidebar, LightsNoRowWhileTheWindowShowsNoPlace)
{
    EXPECT_EQ(view.selected(), "inbox");
    // The page is registered first, so that the mode set below has something to show.
    services.pages.add({.mode = WorkspaceMode::costs, .everywhere = true});
    services.state.setMode({WorkspaceMode::costs});
    EXPECT_EQ(view.selected(), "costs"); // the location of no row
    hand().click("Inbox");
    EXPECT_EQ(view.selected(), "inbox");
}

TEST_F(Sidebar, KeepsTheChosenProjectInSight)
{
    QString last;
    // Sixty rows are more than the window can hold, so the last is visible only if the list
    // scrolls to it.
    for (int i = 1; i <= 60; ++i)
        last = addProject(QString("Scene %1").arg(i));
    view.open(last);
    const auto isInSight = [&](const QString &name) {
        const QQuickItem &row = hand().item(name);
        // The lower edge of the row, in window coordinates, has to stay at least 40 pixels above
        // the bottom of the window.
        return row.mapRectToScene(row.boundingRect()).bottom() < session.window()->height() - 40;
    };
    EXPECT_TRUE(isInSight("Scene 60"));
    // A new name may also mean a new position, and the row has to be in sight there too.
    services.projects.renameProject(*uuidFrom(last), "Epilogue");
    EXPECT_TRUE(isInSight("Epilogue"));
    view.open("inbox");
    hand().item("Inbox");
    // Going back to Inbox has to scroll the list up again.
    EXPECT_TRUE(isInSight("Scene 1"));
}

TEST_F(Sidebar, MakesAndRenamesProjects)
{
    const auto &projects = services.store.tables().projects;
    hand().key(Qt::Key_N, Qt::ControlModifier);
    hand().item("Keep an idea’s images, references, and versions together.");
    // Blanks are no name: the button stays disabled and Return explains why.
    hand().type("  ");
    EXPECT_FALSE(hand().item("Create Project").isEnabled());
    hand().key(Qt::Key_Return);
    hand().item("Give your project a name.");
    // Closes the message but not the sheet, so the typing goes on after the two blanks.
    hand().key(Qt::Key_Return);
    EXPECT_TRUE(vanishes("Give your project a name."));
    hand().type("Mood ");
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes("Create Project"));
    EXPECT_EQ(projects.rows().size(), 0);

    hand().click("New Project · Ctrl+N");
    hand().item("Create Project");
    // Escape keeps the draft just as it was typed; the blanks around it go only when the project
    // is created.
    EXPECT_EQ(session.root().projectSheet()->name(), "  Mood "); // as it was left
    hand().key(Qt::Key_Return);
    ASSERT_EQ(projects.rows().size(), 1);
    // Refers to the row in the store, so the later checks see its new name and that it is
    // archived.
    const Project &project = *projects.rows().first();
    EXPECT_EQ(project.name, "Mood");
    EXPECT_EQ(location(), uuidText(project.id));
    EXPECT_TRUE(vanishes("Create Project"));

    // Return in the sidebar renames the project that is shown.
    hand().click("Mood");
    hand().key(Qt::Key_Return);
    hand().item("Rename Project");
    // Typing replaces the old name, which gives “Board” and not “MoodBoard”.
    hand().type("Board");
    hand().key(Qt::Key_Return);
    EXPECT_EQ(project.name, "Board");
    EXPECT_TRUE(vanishes("Rename"));

    hand().click("Inbox");
    // Inbox is no project, so Return has nothing to rename.
    hand().key(Qt::Key_Return);
    EXPECT_FALSE(session.root().projectSheet()->isOpen());
    hand().click("Board", Qt::RightButton);
    hand().click("Archive Project");
    EXPECT_TRUE(project.archived);
    EXPECT_EQ(location(), "inbox");
}

TEST_F(Sidebar, AFeatureAddsToTheMenuOfAProject)
{
    const QString project = addProject("Album");
    QUuid counted;
    // The action runs later, when the entry is clicked, so it takes its own copy of the id and
    // does not hold on to the project it was given.
    services.projectActions.add(ProjectMenu::rename, [&](const Project &project) {
        return Choice{.title = u"Count Frames"_s, .action = [&, id = project.id] { counted = id; }};
    });
    hand().click("Album", Qt::RightButton);
    hand().click("Count Frames");
    EXPECT_EQ(uuidText(counted), project);
}
