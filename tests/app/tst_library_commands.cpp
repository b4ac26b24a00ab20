#include "app/library_commands.h"
#include "app/project_sheet_view_model.h"
#include "support/waited.h"
#include "ui/view_test.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class LibraryCommandsTest : public ViewTest {
protected:
    LibraryCommandsTest()
        : ViewTest(&services.commands)
    {
    }
    ~LibraryCommandsTest() override
    {
        window.reset();
        QThreadPool::globalInstance()->waitForDone();
    }

    static Choice named(const QList<Choice> &menu, const QString &start)
    {
        const auto found =
            std::find_if(menu.begin(), menu.end(), [&](const Choice &each) { return each.title.startsWith(start); });
        return found == menu.end() ? Choice() : *found;
    }
    Choice undo() { return named(commands.menu(Commands::Edit), QStringLiteral("Undo")); }

    const QTemporaryDir folder;
    Services services{folder.path()};
    Commands &commands = services.commands;
    ComposerState composer{services.catalog};
    LibraryViewModel library{services, composer};
    ProjectSheetViewModel sheet{services.shell, library, composer};
    LibraryCommands history{services};
};

} // namespace

TEST_F(LibraryCommandsTest, UndoNamesTheStepAndWaitsForWork)
{
    EXPECT_EQ(undo().title, QStringLiteral("Undo"));
    EXPECT_FALSE(undo().enabled);

    waited(services.store.openWorkspace(folder.filePath(QStringLiteral("Pelora"))));
    services.projects.createProject(QStringLiteral("Harbour film"));
    EXPECT_EQ(undo().title, QStringLiteral("Undo Create Project"));
    {
        const auto import = services.store.begin(LibraryStore::Work::Import);
        EXPECT_EQ(undo().title, QStringLiteral("Undo Create Project"));
        EXPECT_FALSE(undo().enabled);
        commands.press(QStringLiteral("Ctrl+Z"));
        EXPECT_FALSE(history.busy());
    }
    commands.press(QStringLiteral("Ctrl+Z"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !history.busy(); }));
    EXPECT_TRUE(services.store.tables().projects.rows().isEmpty());
    EXPECT_EQ(named(commands.menu(Commands::Edit), QStringLiteral("Redo")).title, QStringLiteral("Redo Create Project"));
}

TEST_F(LibraryCommandsTest, EditsTheTextThatHasTheKeyboard)
{
    waited(services.store.openWorkspace(folder.filePath(QStringLiteral("Pelora"))));
    services.projects.createProject(QStringLiteral("Harbour film"));
    show("menuBar: LibraryMenuBar { commands: window.notes }\n"
         "PeloraField { objectName: 'field'; focus: true; width: 200 }\n"
         "PeloraButton { y: 100; text: 'Elsewhere'; focusPolicy: Qt.StrongFocus }",
        "import Pelora.App");
    const auto text = [&] { return window->findChild<QObject *>(QStringLiteral("field"))->property("text").toString(); };
    hand().type(QStringLiteral("fox"));
    EXPECT_TRUE(undo().enabled);
    EXPECT_EQ(undo().title, QStringLiteral("Undo"));

    // An open menu has the keyboard, and still means the field.
    hand().click(QStringLiteral("Edit"));
    hand().click(QStringLiteral("Undo"));
    EXPECT_EQ(text(), QString());
    EXPECT_EQ(services.store.tables().projects.rows().size(), 1);

    hand().click(QStringLiteral("Elsewhere"));
    EXPECT_EQ(undo().title, QStringLiteral("Undo Create Project"));
    EXPECT_FALSE(named(commands.menu(Commands::Edit), QStringLiteral("Cut")).enabled);
    hand().key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(QTest::qWaitFor([&] { return services.store.tables().projects.rows().isEmpty(); }));
}

TEST_F(LibraryCommandsTest, ThoseAboutALibraryNeedOne)
{
    commands.press(QStringLiteral("Ctrl+N"));
    EXPECT_FALSE(sheet.isOpen());

    waited(services.store.openWorkspace(folder.filePath(QStringLiteral("Pelora"))));
    commands.press(QStringLiteral("Ctrl+N"));
    EXPECT_TRUE(sheet.isOpen());
    services.state.openAsset(QUuid::createUuid(), {});
    commands.press(QStringLiteral("Ctrl+1"));
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
}
