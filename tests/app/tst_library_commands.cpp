/*
 * Tests the undo, redo and project commands of a library through the menu entries and shortcuts
 * that offer them. The fixture ties services, the project sheet and the library commands together
 * without the whole application window. A test opens a workspace, makes a project and looks at how
 * the Edit menu names and enables its entries. It then presses a shortcut or clicks, and checks
 * the store or the sheet.
 */
#include "app/library_commands.h"
#include "app/project_sheet_view_model.h"
#include "composer/composer_state.h"
#include "shell/services.h"
#include "support/waited.h"
#include "ui/view_test.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class LibraryCommandsTest : public ViewTest {
protected:
    // The base is constructed before services, so at this point it gets an address whose object
    // doesn't exist yet and must not be used.
    LibraryCommandsTest()
        : ViewTest(&services.commands)
    {
    }
    ~LibraryCommandsTest() override
    {
        // The window goes first, while the objects it shows still exist. Work in the thread pool
        // then ends before the members are destroyed, services and the temporary folder among
        // them.
        window.reset();
        QThreadPool::globalInstance()->waitForDone();
    }

    // Matches the start of a title, so "Undo" also finds "Undo Create Project". Without a match it
    // returns a default Choice.
    static Choice named(const QList<Choice> &menu, const QString &start)
    {
        const auto found =
            std::find_if(menu.begin(), menu.end(), [&](const Choice &each) { return each.title.startsWith(start); });
        return found == menu.end() ? Choice() : *found;
    }
    Choice undo() { return named(commands.menu(Commands::Edit), u"Undo"_s); }

    const QTemporaryDir folder;
    Services services{folder.path()};
    Commands &commands = services.commands;
    ComposerState composer{services.catalog};
    ProjectSheetViewModel sheet{services.shell, composer};
    LibraryCommands history{services.shell, services.undo};
};

} // namespace

TEST_F(LibraryCommandsTest, UndoNamesTheStepAndWaitsForWork)
{
    EXPECT_EQ(undo().title, u"Undo"_s);
    EXPECT_FALSE(undo().enabled);

    waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    services.projects.createProject(u"Harbour film"_s);
    EXPECT_EQ(undo().title, u"Undo Create Project"_s);
    {
        // Counts as running work until the end of this block. Meanwhile the entry keeps its name
        // but is disabled, and Ctrl+Z starts nothing.
        const auto import = services.store.begin(LibraryStore::Work::Import);
        EXPECT_EQ(undo().title, u"Undo Create Project"_s);
        EXPECT_FALSE(undo().enabled);
        commands.press(u"Ctrl+Z"_s);
        EXPECT_FALSE(history.busy());
    }
    commands.press(u"Ctrl+Z"_s);
    EXPECT_TRUE(soon([&] { return !history.busy(); }));
    EXPECT_TRUE(services.store.tables().projects.rows().isEmpty());
    EXPECT_EQ(named(commands.menu(Commands::Edit), u"Redo"_s).title, u"Redo Create Project"_s);
}

TEST_F(LibraryCommandsTest, EditsTheTextThatHasTheKeyboard)
{
    waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    services.projects.createProject(u"Harbour film"_s);
    show("menuBar: LibraryMenuBar { commands: window.notes }\n"
         "PeloraField { objectName: 'field'; focus: true; width: 200 }\n"
         "PeloraButton { y: 100; text: 'Elsewhere'; focusPolicy: Qt.StrongFocus }",
        "import Pelora.App");
    const auto text = [&] { return window->findChild<QObject *>(u"field"_s)->property("text").toString(); };
    hand().type(u"fox"_s);
    EXPECT_TRUE(undo().enabled);
    EXPECT_EQ(undo().title, u"Undo"_s);

    // An open menu has the keyboard, and still means the field.
    hand().click(u"Edit"_s);
    hand().click(u"Undo"_s);
    // The typing was taken back and the project is still there, so Undo went to the field and not
    // to the library.
    EXPECT_EQ(text(), QString());
    EXPECT_EQ(services.store.tables().projects.rows().size(), 1);

    hand().click(u"Elsewhere"_s);
    EXPECT_EQ(undo().title, u"Undo Create Project"_s);
    EXPECT_FALSE(named(commands.menu(Commands::Edit), u"Cut"_s).enabled);
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(soon([&] { return services.store.tables().projects.rows().isEmpty(); }));
}

TEST_F(LibraryCommandsTest, ThoseAboutALibraryNeedOne)
{
    commands.press(u"Ctrl+N"_s);
    EXPECT_FALSE(sheet.isOpen());

    waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    commands.press(u"Ctrl+N"_s);
    EXPECT_TRUE(sheet.isOpen());
}
