/*
 * Checks that a backup is a complete workspace that opens, that it refuses what can't work, and
 * that nothing half made is ever taken for a whole copy. Most tests go through WorkspaceBackup,
 * which works with the store and can be waited for, cancelled or destroyed. Those that kill or
 * limit a process, or change files meanwhile, use WorkspaceCopy directly. Two system calls are
 * replaced for the whole test program, and one shared flag turns them from the usual behaviour to
 * that of a picky disk, so it has to be reset after each use.
 */
#include "library/disk_test.h"
#include "store/store_test.h"
#include "store/unfinished_prompt.h"
#include "store/workspace_backup.h"

#include <QDirIterator>
#include <QSignalSpy>

#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

// Every disk is as most that people carry about: it refuses some signs in names, and ignores upper and lower case.
static std::atomic<bool> isPicky = false;

// Sets errno itself, because the callers then return -1 without any system call that would set it.
// While the disk is picky, "12:30.txt" is refused for its colon and "fox-1.png" passes.
static bool refuses(const char *name)
{
    if (!isPicky || !strpbrk(name, ":*?\"<>|"))
        return false;
    errno = ENOENT; // as some say it
    return true;
}

// Takes the place of the C library's function of this name. It has to reach the kernel through
// syscall(), as a call by name would end up here again.
extern "C" int mkdirat(int folder, const char *name, mode_t mode) noexcept
{
    return refuses(name) ? -1 : int(syscall(SYS_mkdirat, folder, name, mode));
}

extern "C" int renameat2(int from, const char *old, int to, const char *name, unsigned flags) noexcept
{
    if (refuses(name))
        return -1;
    // Only a descriptor of the target folder is known here; its entry in /proc/self/fd leads to
    // the folder, so that its names can be listed.
    const QDir folder(u"/proc/self/fd/%1"_s.arg(to));
    // With "Fox-1.png" in the folder, a rename to "fox-1.png" fails with EEXIST, whatever the
    // flags say.
    if (isPicky && folder.entryList(QDir::AllEntries | QDir::Hidden).contains(QFile::decodeName(name), Qt::CaseInsensitive)) {
        errno = EEXIST;
        return -1;
    }
    return int(syscall(SYS_renameat2, from, old, to, name, flags));
}

namespace {

// A fixed time makes the name of the backup predictable: 14:05 becomes "1405" at its end.
const QDateTime now(QDate(2025, 3, 7), QTime(14, 5));
const QString firstName = u"Pelora Backup 2025-03-07 1405"_s;

// A small side file of the store, whose writes the tests can delay or make fail to see what the
// backup does about it.
class Ledger : public SideFile<QStringList> {
public:
    Ledger()
        : SideFile({.file = u"costs.json"_s, .subject = u"costs"_s})
    {
    }
};

// Every file below a folder, with its contents.
QMap<QString, QByteArray> filesIn(const QString &path)
{
    QMap<QString, QByteArray> files;
    const Folder folder(path);
    QDirIterator all(path, QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
    while (all.hasNext()) {
        const QString file = QDir(path).relativeFilePath(all.next());
        // Leaves out what may differ between a workspace and a good copy: the database with its
        // companions, the lock and the reserve files. Tests that care about the database compare
        // what it contains instead.
        if (folder.isFile(file) && !file.contains(u"library.store"_s) && !file.endsWith(u"workspace.lock"_s)
            && !file.contains(u"reserve-"_s))
            files[file] = folder.read(file);
    }
    return files;
}

class WorkspaceBackupTest : public StoreTest {
protected:
    WorkspaceBackupTest()
    {
        // The side file joins the store before the workspaces are opened, so that they are opened
        // with it. The wait, of 30 seconds at most, lets the work on thumbnails end before a test
        // looks at the files.
        store.addSideFile(ledger);
        open(u"Other"_s);
        open();
        EXPECT_TRUE(QSignalSpy(&thumbnails, &ThumbnailUpkeep::ended).wait(30'000));
    }

    QString backUp() { return waited(backup.backUp(disk.path(), now)); }
    std::string refusalOf(const QString &destination)
    {
        // Besides giving the message, each refusal has to leave the backup idle and the
        // destination empty.
        const std::string message = refusal([&] { waited(backup.backUp(destination, now)); });
        EXPECT_FALSE(backup.isRunning());
        EXPECT_TRUE(leavesNothing());
        return message;
    }
    // What was copied goes behind.
    bool leavesNothing() const
    {
        // The remains may still be there when the call has ended, so this looks again every tenth
        // of a second, for 30 seconds at most (300 times 100,000 microseconds).
        for (int tenths = 0; !disk.names({}).isEmpty() && tenths < 300; ++tenths)
            usleep(100'000);
        return disk.names({}).isEmpty();
    }
    // Returns the name of the copy within the disk, whereas backUp() returns its full path.
    QString copyNow() { return WorkspaceCopy(store.library()->workspace(), disk.path(), firstName).make({}); }

    // Stands before the backup, which is given a reference to it: members are made in this order
    // and destroyed in the reverse one.
    ThumbnailUpkeep thumbnails{store};
    Ledger ledger;
    WorkspaceBackup backup{store, thumbnails};
    const Folder disk{folder.filePath(u"Disk"_s), true};
};

} // namespace

TEST_F(WorkspaceBackupTest, IsAWorkspaceThatOpens)
{
    insert(Project(u"Rome"_s, u"Rome-1"_s));
    store.library()->workspace().makeFolder(u"Rome-1/empty"_s);
    addAsset();
    writeFile(u".hidden"_s, QByteArray(3 << 20, 'x'));
    store.library()->workspace().makeFolder(u".pelora/backups"_s);
    writeFile(u".pelora/backups/old"_s);
    // Opening a named pipe to read it waits for a writer, so a backup that took this one for a
    // picture would hang.
    ASSERT_EQ(mkfifo(QFile::encodeName(path(u"pipe.png"_s)).constData(), 0600), 0);

    const QString copy = backUp();
    EXPECT_EQ(copy, disk.path() + u'/' + firstName);
    QMap<QString, QByteArray> files = filesIn(store.workspacePath());
    files.remove(u".pelora/backups/old"_s);
    // The names are compared on their own first, so that a missing file shows in the message. The
    // contents go through EXPECT_TRUE, which doesn't print megabytes when they differ.
    EXPECT_EQ(filesIn(copy).keys(), files.keys());
    EXPECT_TRUE(filesIn(copy) == files);
    EXPECT_TRUE(Folder(copy).exists(u"Rome-1/empty"_s));
    for (const char16_t *name : {u"backups", u"workspace.lock", u"library.store-wal", u"library.store-shm", u"reserve-1"})
        EXPECT_FALSE(Folder(copy).exists(u".pelora/"_s + QString::fromUtf16(name)));

    const std::string contents = contentsOf(*store.library());
    // A second backup within the same minute would have the same name. It gets a number, and the
    // first one stays as it was, ready to be opened below.
    EXPECT_EQ(backUp(), copy + u" 2"_s);
    waited(store.openWorkspace(copy));
    EXPECT_EQ(contentsOf(*store.library()), contents);
}

TEST_F(WorkspaceBackupTest, RefusesWhatCannotWork)
{
    LibraryStore none;
    EXPECT_EQ(refusal([&] { waited(WorkspaceBackup(none, thumbnails).backUp(disk.path(), now)); }), "Choose a workspace first.");
    for (const QString &inside : {store.workspacePath(), path(u"Inbox"_s)})
        EXPECT_EQ(refusalOf(inside), "Choose a destination outside the workspace folder.");
    EXPECT_NE(refusalOf(folder.filePath(u"missing"_s)), "");

    const std::string busy = "Wait for generations, analyses, imports and exports to finish before backing up.";
    {
        // The store counts an import as running for as long as this object lives, which is until
        // the end of the block.
        const auto running = store.begin(LibraryStore::Work::Import);
        EXPECT_EQ(refusalOf(disk.path()), busy);
    }
    const GenerationJob *job = addJob(u"queued"_s);
    EXPECT_EQ(refusalOf(disk.path()), busy);
    // Each obstacle is cleared away before the next one is set up, so that every refusal has its
    // own cause.
    store.library()->edit([&](Edit &edit) { edit.remove(job); });

    std::filesystem::create_symlink("Inbox", path(u"link"_s).toStdString());
    EXPECT_EQ(refusalOf(disk.path()), "The workspace contains a symbolic link. Resolve it before making a portable backup.");
    store.library()->workspace().remove(u"link"_s);

    // Only a lost prompt is no reason to go without.
    UnfinishedPrompt prompt(store);
    open(u"Other"_s);
    open();
    store.library()->workspace().makeFolder(u".pelora/composer.json.previous/in the way"_s);
    for (int i = 0; i < 2; ++i) {
        prompt.keepComposer({.request = encodeJson(GenerationRequest())});
        waited(prompt.written());
    }
    EXPECT_NE(prompt.issue(), QString());
    // A folder that isn't empty takes the place of the ledger's file, so its write fails and the
    // backup is refused. Once the folder is gone and a write has succeeded, the last backup goes
    // through, although the prompt's obstacle is still there.
    store.library()->workspace().makeFolder(u".pelora/costs.json/in the way"_s);
    ledger.persist();
    waited(ledger.written());
    EXPECT_EQ(refusalOf(disk.path()),
        "Some saved workspace information needs attention. Open Workspace Health before making a backup.");
    store.library()->workspace().removeAll(u".pelora/costs.json"_s);
    ledger.persist();
    waited(ledger.written());
    backUp();
}

TEST_F(WorkspaceBackupTest, TellsAtOnceWhatAPickyDiskCannotHold)
{
    open(u"Film: Rome?"_s);
    const auto backUpTo = [&](bool picky) {
        isPicky = picky;
        // Resets the flag even when the backup throws. The finished copy is removed as well, or
        // the next one would get a number after its name.
        const auto usual = qScopeGuard([] { isPicky = false; });
        QDir copy(backUp());
        EXPECT_TRUE(copy.removeRecursively());
        return copy.dirName().toStdString();
    };
    // Each refused sign in the name of the workspace becomes a hyphen, so this disk can still hold
    // the backup.
    EXPECT_EQ(backUpTo(true), "Film- Rome- Backup 2025-03-07 1405");
    // Five pairs of pictures and the pair of “Notes” and “notes” make six clashes. The message
    // names three, which leaves "3 more"; the same file in both folders isn't counted on top of
    // them.
    for (int i = 1; i <= 5; ++i) {
        writeFile(u"Inbox/generated/Fox-%1.png"_s.arg(i));
        writeFile(u"Inbox/generated/fox-%1.png"_s.arg(i));
    }
    store.library()->workspace().makeFolder(u"Notes"_s);
    store.library()->workspace().makeFolder(u"notes"_s);
    writeFile(u"Notes/same.txt"_s);
    writeFile(u"notes/same.txt"_s);
    EXPECT_EQ(QString::fromStdString(refusal([&] { backUpTo(true); })).toLower(), // either of two files may be named
        u"this disk ignores upper and lower case in names. rename or move one of each two files that differ only in that: "
        "“inbox/generated/fox-1.png”, “inbox/generated/fox-2.png”, “inbox/generated/fox-3.png” and 3 more."_s);
    // The clashing pairs are still there, so this also settles the order: a name with a refused
    // sign is told before names that differ only in case.
    writeFile(u"notes/12:30.txt"_s);
    EXPECT_EQ(
        refusal([&] { backUpTo(true); }), "This disk allows no names with signs such as “:” or “?”. Rename “notes/12:30.txt”.");
    EXPECT_TRUE(leavesNothing());
    EXPECT_EQ(backUpTo(false), "Film: Rome? Backup 2025-03-07 1405");
}

TEST_F(WorkspaceBackupTest, NothingChangesMeanwhile)
{
    const QUuid id = addAsset();
    ledger.entries = {u"before"_s};
    ledger.persist(); // and is still being written when the backup begins
    // Tries to save a new entry in the middle of the backup: only once the ledger is paused and
    // its earlier write has ended.
    QObject::connect(&ledger, &SideFileOwner::changed, &backup, [&] {
        if (!ledger.paused() || ledger.pendingWrite())
            return;
        ledger.entries = {u"meanwhile"_s};
        ledger.persist();
    });
    const auto favor = [&] { store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::favorite, true); }); };
    // Not waited for yet, so the checks below meet a backup that has begun and not ended.
    auto running = backup.backUp(disk.path(), now);
    EXPECT_TRUE(backup.isRunning() && store.exporting());
    EXPECT_EQ(
        refusal(favor), "Pelora is backing up this workspace. Please wait until the backup finishes before making changes.");
    EXPECT_NE(refusal([&] { backUp(); }), "");
    const QString copy = waited(std::move(running));

    EXPECT_FALSE(backup.isRunning() || store.exporting());
    favor();
    waited(ledger.written());
    const QString file = u".pelora/costs.json"_s;
    // The copy has what was being written as the backup began. The later entry was held back and
    // reached only the workspace.
    EXPECT_EQ(Folder(copy).read(file), "[\"before\"]");
    EXPECT_EQ(store.library()->workspace().read(file), "[\"meanwhile\"]");
}

TEST_F(WorkspaceBackupTest, LeavesNothingWhenItIsCancelledOrFails)
{
    // The first file has 1,048,576 bytes and the other 2,999 have 10,000 each, about 31 MB in all.
    // The limits further down are chosen against these sizes.
    for (int i = 0; i < 3000; ++i)
        std::ofstream(path(u"Inbox/%1"_s.arg(i)).toStdString()) << std::string(i == 0 ? 1 << 20 : 10'000, 'x');
    auto running = backup.backUp(disk.path(), now);
    // Waits until something has been copied, so that there is something to clean up. Nothing else
    // runs the event loop here, so the loop has to do it.
    while (backup.progress() == 0)
        QCoreApplication::processEvents();
    backup.cancel();
    EXPECT_THROW(waited(std::move(running)), Cancelled);
    EXPECT_TRUE(leavesNothing());

    {
        // As on a disk that fills up, or takes no large files.
        ChildProcess child([&] {
            // A write beyond the limit would otherwise end the process by this signal; when it is
            // ignored, the write fails with an error that the copy can report. The limit is
            // 524,288 bytes, so of the files in the inbox only the first is too large. It is set
            // in a child, as it holds for a whole process.
            std::signal(SIGXFSZ, SIG_IGN);
            const rlimit limit{1 << 19, RLIM_INFINITY};
            setrlimit(RLIMIT_FSIZE, &limit);
            EXPECT_TRUE(refusal([&] { copyNow(); }).starts_with("Could not copy Inbox/"));
        });
        EXPECT_TRUE(child.succeeded());
        EXPECT_TRUE(disk.names({}).isEmpty());
    }
    ChildProcess child([&] {
        // 20 MiB are less than the 31 MB or so that the inbox alone needs.
        limitDisk(disk.path(), 20 << 20);
        EXPECT_TRUE(refusal([&] { copyNow(); }).starts_with("There isn’t enough free space for this backup."));
        EXPECT_TRUE(Folder(disk.path()).names({}).isEmpty());
    });
    EXPECT_TRUE(child.succeeded());
}

TEST_F(WorkspaceBackupTest, WhenKilledItNeverLooksWhole)
{
    for (int i = 0; i < 40; ++i)
        writeFile(u"Inbox/%1"_s.arg(i), QByteArray(100'000, 'x'));
    const QMap<QString, QByteArray> files = filesIn(store.workspacePath());
    for (int i = 0; i < 12; ++i) {
        ChildProcess child([&] { copyNow(); });
        // The delay grows from 0 to 33 milliseconds in steps of three, so that the copy is killed
        // at different stages.
        usleep(useconds_t(3000 * i));
        child.kill();
        for (const QString &name : disk.names({})) {
            // What a killed copy leaves may stay, but only under the unfinished name. Any other
            // name promises every file and the database.
            if (!name.startsWith(firstName + u" (unfinished)"_s)) {
                EXPECT_TRUE(filesIn(disk.path() + u'/' + name) == files);
                EXPECT_TRUE(Folder(disk.path() + u'/' + name).isFile(u".pelora/library.store"_s));
            }
        }
    }
    EXPECT_FALSE(copyNow().contains(u"unfinished"_s));
}

TEST_F(WorkspaceBackupTest, HoldsWhatOtherProgramsChangeMeanwhile)
{
    const std::filesystem::path inbox = path(u"Inbox"_s).toStdString();
    QString copy;
    bool inTime = false;
    for (int attempt = 0; attempt < 5 && !inTime; ++attempt) {
        for (int i = 0; i < 300; ++i)
            std::ofstream(inbox / std::to_string(i)) << std::string(100'000, 'a');
        WorkspaceCopy making(store.library()->workspace(), disk.path(), firstName);
        // Goes before each attempt, or the file of an earlier one would make a late attempt look
        // as if it had been in time.
        std::filesystem::remove(inbox / "last");
        // Declared after the copy it watches, so it is stopped and joined before that copy is
        // destroyed. The stop request also ends its first loop if the copy fails before it has
        // made any progress.
        std::jthread other([&](const std::stop_token &stop) {
            while (making.progress() == 0 && !stop.stop_requested())
                std::this_thread::yield();
            usleep(20'000); // dates tell them apart
            for (int i = 0; i < 300; ++i) {
                const std::filesystem::path file = inbox / std::to_string(i);
                // A third of the files move, a third vanish and a third get new contents. Of the
                // last, file 5 grows to 100,001 bytes, but file 2 keeps its 100,000, so its size
                // doesn't give the change away.
                if (i % 3 == 0)
                    std::filesystem::rename(file, inbox / "generated" / std::to_string(i));
                else if (i % 3 == 1)
                    std::filesystem::remove(file);
                else
                    std::ofstream(file) << std::string(100'000 + i % 2, 'b');
            }
            std::ofstream(inbox / "last").close();
        });
        // On a busy computer the other program may outlast the copy, or its patience.
        const std::string refused = refusal([&] { copy = making.make({}); });
        ASSERT_TRUE(refused.empty() || refused.starts_with("Other programs keep changing files")) << refused;
        // The other program makes “last” after all its other changes. A copy that has it was still
        // being made when they were done, and so can be held to all of them.
        inTime = refused.empty() && disk.exists(copy + u"/Inbox/last"_s);
    }
    if (!inTime)
        GTEST_SKIP() << "The disk is too busy to change files while they are copied.";
    const QMap<QString, QByteArray> copied = filesIn(disk.path() + u'/' + copy);
    const QMap<QString, QByteArray> files = filesIn(store.workspacePath());
    // Of 300 files 100 were removed, which leaves at least 200. This keeps the loop below from
    // passing on an empty list.
    EXPECT_GE(files.size(), 200);
    for (auto file = files.begin(); file != files.end(); ++file)
        EXPECT_TRUE(copied.value(file.key()) == file.value()) << file.key().toStdString();
}

TEST_F(WorkspaceBackupTest, QuittingEndsIt)
{
    bool ended = false;
    for (int attempt = 0; attempt < 10 && !ended; ++attempt) {
        auto quitting = std::make_unique<WorkspaceBackup>(store, thumbnails);
        auto running = quitting->backUp(disk.path(), now);
        // Destroys the backup while its task is still held here. Waiting for the task then throws
        // Lifetime::Gone, and the store must not stay busy afterwards.
        quitting.reset();
        try {
            QDir(waited(std::move(running))).removeRecursively(); // on a busy computer the backup may be quicker
        } catch (const Lifetime::Gone &) {
            ended = true;
        }
        EXPECT_FALSE(store.isBusy() || store.library()->backingUp());
    }
    EXPECT_TRUE(ended);
    EXPECT_TRUE(disk.names({}).isEmpty());
}

using UnpluggedWorkspace = DiskTest;

TEST_F(UnpluggedWorkspace, TellsWhyThereIsNoBackup)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        LibraryStore store;
        ThumbnailUpkeep thumbnails(store);
        WorkspaceBackup backup(store, thumbnails);
        waited(store.openWorkspace(workspace()));
        disk.unplug(false);
        // The destination is still within reach, so the message has to come from the workspace's
        // lost disk. After it is plugged in again, the same objects make the backup, without a
        // restart.
        EXPECT_EQ(failureOf(backup.backUp(folder.path(), now)), DiskGone().message());
        disk.plugIn();
        expectDisk(*store.library());
        EXPECT_EQ(failureOf(backup.backUp(folder.path(), now)), QString());
    }).succeeded());
}
