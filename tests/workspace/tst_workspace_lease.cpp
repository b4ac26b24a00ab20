/*
 * Checks who may hold a workspace at the same time: windows of one process share the lease, while
 * another process is refused until the holder lets go or dies. Most tests probe with isFree, which
 * takes a lease and drops it on return. Since leases are shared within a process, conflicts need a
 * child process or the flock command.
 */
#include "support/faults.h"
#include "workspace/workspace_files.h"
#include "workspace/workspace_lease.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <filesystem>
#include <optional>
#include <thread>

namespace {

class Lease : public testing::Test {
protected:
    QString path(const char *name) const { return m_temporary.filePath(QString::fromLatin1(name)); }

    static bool isFree(const Folder &folder)
    {
        try {
            WorkspaceLease lease(folder);
            return true;
        } catch (const PeloraError &error) {
            EXPECT_TRUE(error.message().startsWith(u"This workspace is open in another Pelora process."_s));
            return false;
        }
    }

    QTemporaryDir m_temporary;
    Folder workspace = WorkspaceFiles::prepare(path("Pelora")).root;
};

} // namespace

TEST_F(Lease, AnotherProcessIsRefusedUntilTheFirstEnds)
{
    ChildProcess other([&] {
        WorkspaceLease lease(workspace);
        workspace.write(u"taken"_s, {});
        pause();
    });
    while (!workspace.exists(u"taken"_s))
        usleep(1000);
    EXPECT_FALSE(isFree(workspace));
    other.kill();
    EXPECT_TRUE(isFree(workspace));
}

TEST_F(Lease, AllWindowsOfAProcessShareIt)
{
    std::filesystem::create_directory_symlink(path("Pelora").toStdString(), path("link").toStdString());
    std::optional<WorkspaceLease> first(workspace);
    // Taken before the rename, because the link names a path and would lead nowhere afterwards.
    std::optional<WorkspaceLease> second(Folder(path("link")));
    // A workspace that somebody renames is still the same, and the next one under its name is another.
    std::filesystem::rename(path("Pelora").toStdString(), path("Moved").toStdString());
    std::optional<WorkspaceLease> third(Folder(path("Moved")));
    const Folder next = WorkspaceFiles::prepare(path("Pelora")).root;
    // Identity by path would confuse this folder with the one first was opened on, and its own
    // lock file would stay unlocked.
    WorkspaceLease fourth(next);

    // A separate process has to ask, as a lease taken here would simply join the existing ones. A
    // nonzero exit means the lock was not obtained.
    const auto lockedForOthers = [](const Folder &folder) {
        const auto name = folder.path().toStdString() + "/.pelora/workspace.lock";
        return std::system(("flock --nonblock '" + name + "' true").c_str()) != 0;
    };
    EXPECT_TRUE(lockedForOthers(next));
    first.reset();
    second.reset();
    EXPECT_TRUE(lockedForOthers(Folder(path("Moved"))));
    third.reset();
    EXPECT_FALSE(lockedForOthers(Folder(path("Moved"))));
}

TEST_F(Lease, EndsAlsoWhileAnotherProgramIsBeingStarted)
{
    std::optional<WorkspaceLease> lease(workspace);
    ChildProcess starting([] { pause(); }); // holds a copy of the open lock file
    // A flock lock belongs to the open file, which a forked child shares. Closing only this
    // process's copy would keep it held, so the release must unlock explicitly.
    lease.reset();
    EXPECT_TRUE(isFree(workspace));
}

TEST_F(Lease, WindowsOpeningAndClosingAtOnceNeverRefuseEachOther)
{
    std::vector<std::jthread> windows;
    for (int window = 0; window < 4; ++window) {
        // The last holder often leaves just as another arrives, so release and taking must not
        // overlap halfway. The threads join when the vector is destroyed.
        windows.emplace_back([&] {
            for (int i = 0; i < 500; ++i)
                EXPECT_TRUE(isFree(workspace));
        });
    }
}

TEST_F(Lease, NeverLocksAFileElsewhere)
{
    const auto lock = path("Pelora/.pelora/workspace.lock").toStdString();
    const auto refused = [&] {
        try {
            WorkspaceLease lease(workspace);
            return false;
        } catch (const PeloraError &error) {
            return error.message() == u"Cannot lock this workspace. Check its folder permissions."_s;
        }
    };
    std::filesystem::create_symlink(path("elsewhere").toStdString(), lock);
    EXPECT_TRUE(refused());
    std::filesystem::remove(lock);
    std::filesystem::create_directory(lock);
    EXPECT_TRUE(refused());
    std::filesystem::remove_all(path("Pelora/.pelora").toStdString());
    EXPECT_TRUE(refused());
    std::filesystem::create_directory(path("elsewhere").toStdString());
    // The target is resolved from the folder holding the link, so it is the elsewhere beside
    // Pelora. It must stay empty, as a lock file created through the link would land there.
    std::filesystem::create_directory_symlink("../elsewhere", path("Pelora/.pelora").toStdString());
    EXPECT_TRUE(refused());
    EXPECT_TRUE(std::filesystem::is_empty(path("elsewhere").toStdString()));
}
