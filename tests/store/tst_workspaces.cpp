/*
 * Checks which workspace opens at a start, which ones are remembered, and which folders are
 * refused. A test opens workspaces, restarts, and looks at what the new objects learn from the
 * settings, which are all that passes from one start to the next. openWorkspace() takes the
 * temporary folders that these tests live in, but chooseWorkspace() refuses them.
 */
#include "base/settings.h"
#include "store/workspaces.h"
#include "support/waited.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// The application from one start to the next: the same settings, a new store.
struct Start {
    explicit Start(const QString &settingsFolder)
        : settings(settingsFolder)
    {
    }

    // Gives an empty text when the task succeeds. Errors other than PeloraError pass through and
    // fail the test.
    QString refusal(QCoro::Task<> task)
    {
        try {
            waited(std::move(task));
            return {};
        } catch (const PeloraError &error) {
            return error.message();
        }
    }

    // Settings and store come first, as the last member is given references to both.
    Settings settings;
    LibraryStore store;
    Workspaces workspaces{store, settings};
};

class WorkspacesTest : public testing::Test {
protected:
    QString path(const QString &name) const { return m_temporary.filePath(name); }
    // emplace() destroys the old run before it makes the new one, so the two never use the
    // settings at the same time.
    void restart() { run.emplace(path(u"settings"_s)); }

    // Has to come before the run, whose first settings folder lies inside it.
    QTemporaryDir m_temporary;
    std::optional<Start> run{std::in_place, path(u"settings"_s)};
};

} // namespace

TEST_F(WorkspacesTest, TheLastOneComesBackAtTheNextStart)
{
    const QString home = path(u"Pelora"_s);
    waited(run->workspaces.restoreLastWorkspace());
    EXPECT_EQ(run->store.library(), nullptr);
    // The slash at the end must not be remembered, or the same folder could be listed twice.
    waited(run->workspaces.openWorkspace(home + u'/'));
    restart();
    // Nothing is open yet after the restart, so even the last workspace counts as another one;
    // once restored, it no longer does.
    EXPECT_EQ(run->workspaces.otherRecentWorkspaces(), QStringList(home));
    waited(run->workspaces.restoreLastWorkspace());
    EXPECT_EQ(run->store.workspacePath(), home);
    EXPECT_TRUE(run->workspaces.otherRecentWorkspaces().isEmpty());
}

TEST_F(WorkspacesTest, TheEnvironmentNamesOneThatIsNotRemembered)
{
    waited(run->workspaces.openWorkspace(path(u"Pelora"_s)));
    restart();
    qputenv("PELORA_WORKSPACE", QFile::encodeName(path(u"Forced"_s)));
    waited(run->workspaces.restoreLastWorkspace());
    EXPECT_EQ(run->store.workspacePath(), path(u"Forced"_s));
    // The folder lies where the system clears things, yet it isn't called temporary while the
    // environment names it. As soon as the variable is gone, it is.
    EXPECT_FALSE(run->workspaces.workspaceIsTemporary());
    qunsetenv("PELORA_WORKSPACE");
    EXPECT_TRUE(run->workspaces.workspaceIsTemporary());
    restart();
    qputenv("PELORA_WORKSPACE", "");
    waited(run->workspaces.restoreLastWorkspace());
    qunsetenv("PELORA_WORKSPACE");
    // The workspace of the first run comes back, so the one that the environment named was never
    // remembered.
    EXPECT_EQ(run->store.workspacePath(), path(u"Pelora"_s));
}

TEST_F(WorkspacesTest, AFolderThatIsGoneIsNotMadeAnew)
{
    const QString lost = path(u"disk/Pelora"_s);
    waited(run->workspaces.openWorkspace(lost));
    waited(run->workspaces.openWorkspace(path(u"Other"_s)));
    waited(run->workspaces.openWorkspace(lost));
    restart();
    // As where a disk isn't connected.
    QDir(lost).removeRecursively();
    // Leaves an empty folder in its place, like the mount point of a missing disk. Such a folder
    // must not be filled with a new library.
    QDir().mkpath(lost);

    const QString gone = u"“Pelora” is no longer where it was (%1)."_s.arg(path(u"disk"_s));
    EXPECT_EQ(run->refusal(run->workspaces.restoreLastWorkspace()), u"Could not open your workspace: "_s + gone);
    // The failed restore keeps both entries, as the disk may come back. Only when the user opens
    // the lost one from the list is it taken off.
    EXPECT_EQ(run->workspaces.recentWorkspaces().size(), 2);
    EXPECT_EQ(run->refusal(run->workspaces.openRecent(lost)), gone + u" It has been taken off the list of recent workspaces."_s);
    EXPECT_EQ(run->workspaces.recentWorkspaces(), QStringList(path(u"Other"_s)));
    EXPECT_TRUE(QDir(lost).isEmpty());
}

TEST_F(WorkspacesTest, RemembersTheEightNewest)
{
    QStringList expected;
    for (int number = 0; number < 9; ++number) {
        const QString folder = path(QString::number(number));
        waited(run->workspaces.openWorkspace(folder));
        expected.prepend(folder);
    }
    // Folders 0 to 8 were opened, so 0 is the oldest and drops out. The list is then 8, 7, 6, 5
    // and so on; opening the one at index 3 moves 5 to the front.
    expected.removeLast();
    EXPECT_EQ(run->workspaces.recentWorkspaces(), expected);
    waited(run->workspaces.openRecent(expected.at(3)));
    expected.move(3, 0);
    EXPECT_EQ(run->workspaces.recentWorkspaces(), expected);
    // Clearing spares the workspace that is open. After the restart none is, so the same call
    // empties the list.
    run->workspaces.clearRecentWorkspaces();
    restart();
    EXPECT_EQ(run->workspaces.recentWorkspaces(), expected.mid(0, 1));
    run->workspaces.clearRecentWorkspaces();
    EXPECT_TRUE(run->workspaces.recentWorkspaces().isEmpty());
}

TEST_F(WorkspacesTest, RefusesNetworkFoldersThatOnlyTheDesktopShows)
{
    for (const QString &path : {u"gvfs/smb-share:server=nas,share=photos/Pelora"_s, u"kio-fuse-aBc/smb/nas/Pelora"_s})
        EXPECT_EQ(run->refusal(run->workspaces.chooseWorkspace(u"/run/user/1000/"_s + path)),
            u"That network folder was only opened in the file manager. A library needs one that is mounted in the ordinary way."_s);
}

TEST_F(WorkspacesTest, KnowsFoldersThatTheSystemClears)
{
    // Whole folder names count, not their first letters: /tmp/x is temporary and /tmpfiles/x
    // isn't. The last path isn't either, although it lies below /run/user/1000; the test above
    // shows such folders refused for another reason.
    const struct {
        const char *path;
        bool temporary;
    } cases[] = {{"/tmp", true}, {"/tmp/x", true}, {"/tmpfiles/x", false}, {"/var/tmp/x", true}, {"/dev/shm/x", true},
        {"/run/user/1000/x", true}, {"/run/media/ann/Disk/Pelora", false}, {"/media/ann/Disk/.Trash-1000/files/x", true},
        {"/home/ann/.local/share/Trash/files/x", true}, {"/home/ann/Pictures/Pelora", false}, {"/run/user/1000/gvfs/x", false}};
    for (const auto &[path, temporary] : cases)
        EXPECT_EQ(Workspaces::isTemporary(QString::fromLatin1(path)), temporary) << path;
    EXPECT_EQ(run->refusal(run->workspaces.chooseWorkspace(path(u"x"_s))),
        u"The system clears that folder on its own, so a library kept there would be lost. Choose a folder such as "
        "Pictures or Documents."_s);
    EXPECT_EQ(run->workspaces.chooserFolder(), QFileInfo(Workspaces::defaultWorkspace()).path());
}
