/*
 * Checks how a store opens, switches and leaves workspaces, and what it refuses so that changes
 * aren't lost. The tests go through openWorkspace() and then disturb the folder directly, by
 * removing, renaming or replacing files under an open library. Openings are partly done by shared
 * workers, so a test that needs a certain order of events holds them back with HeldWorkers or a
 * semaphore. The last two unplug a disk and write to it as another computer would.
 */
#include "library/disk_test.h"
#include "store/store_test.h"
#include "workspace/schema_migration.h"

#include <QSemaphore>
#include <QSignalSpy>

#include <fcntl.h>
#include <sys/file.h>

#include <array>
#include <filesystem>

namespace {

const std::string busy = "Wait for exports, imports and generation jobs to finish before switching workspaces.";

class LibraryStoreTest : public StoreTest {
protected:
    std::string refusalOf(const char *name)
    {
        return refusal([&] { open(QString::fromLatin1(name)); });
    }
    QString openName() const { return store.workspacePath().section(u'/', -1); }
    // Needs at least one project in the open workspace, as there is no row to read otherwise.
    QString name() const { return store.tables().projects.rows().value(0)->name; }
    void addProject(const char *name) { insert(Project(QString::fromLatin1(name), u"folder"_s)); }
};

// A side file of plain strings, so that a test can set the entries directly and decide itself when
// they are persisted.
class Notes : public SideFile<QStringList> {
public:
    Notes()
        : SideFile({.file = u"notes.json"_s, .subject = u"notes"_s})
    {
    }
};

} // namespace

TEST_F(LibraryStoreTest, SwitchesBetweenWorkspaces)
{
    LibraryStore fresh;
    // A store without a workspace can be read like an empty one; it refuses when a library is
    // required.
    EXPECT_TRUE(fresh.tables().projects.rows().isEmpty());
    EXPECT_EQ(refusal([&] { fresh.requireLibrary(); }), "Choose a workspace first.");

    QSignalSpy changed(&store, &LibraryStore::changed);
    QSignalSpy switched(&store, &LibraryStore::workspaceChanged);
    const quint64 before = store.revision(LibraryTable::projects);
    addProject("Rome");
    const quint64 after = store.revision(LibraryTable::projects);
    EXPECT_GT(after, before);
    EXPECT_EQ(changed.size(), 1);
    open(u"Other"_s);
    EXPECT_EQ(switched.size(), 1);
    // The revision has to rise with a switch too. If each workspace counted for itself, someone
    // who compares revisions could take the rows of the old one for current.
    EXPECT_GT(store.revision(LibraryTable::projects), after);
    EXPECT_TRUE(store.tables().projects.rows().isEmpty());
    addProject("Oslo");
    open();
    EXPECT_EQ(name(), u"Rome"_s);
    open();
    // Opening the workspace that is already open is no switch, so the count stays at 2.
    EXPECT_EQ(switched.size(), 2);
}

TEST_F(LibraryStoreTest, AWorkspaceThatCannotBeOpenedLeavesTheOpenOneAlone)
{
    addProject("Rome");
    const auto folderOf = [&](const char *name) { return folder.filePath(QString::fromLatin1(name)); };
    // Four ways to fail: a file that is no database, a schema version that is too high, a file in
    // place of the folder, and a .pelora that is a link to the first one.
    Folder(folderOf("Foreign/.pelora"), true).write(u"library.store"_s, "no database");
    Folder(folderOf("Newer/.pelora"), true).write(u"schema-version"_s, "8");
    Folder(folder.path()).write(u"File"_s, "no folder");
    Folder(folderOf("Linked"), true);
    std::filesystem::create_directory_symlink(
        folderOf("Foreign/.pelora").toStdString(), folderOf("Linked/.pelora").toStdString());

    for (const char *name : {"Foreign", "Newer", "File", "Linked"})
        EXPECT_NE(refusalOf(name), "") << name;
    EXPECT_EQ(openName(), u"Pelora"_s);
    // The open workspace must still take changes, and they must reach the disk: both projects are
    // there after leaving and coming back.
    addProject("Oslo");
    open(u"Other"_s);
    open();
    EXPECT_EQ(store.tables().projects.rows().size(), 2);
}

TEST_F(LibraryStoreTest, AReadOnlyFolderIsRefused)
{
    const QString readOnly = folder.filePath(u"ReadOnly"_s);
    Folder(readOnly + u"/.pelora"_s, true);
    // With 0555 the folder can be read, but no lock file can be created in it.
    std::filesystem::permissions((readOnly + u"/.pelora"_s).toStdString(), std::filesystem::perms(0555));
    // A QTemporaryDir is open to its owner alone. Others need 0755 to reach the workspace at all,
    // or the refusal would have another cause.
    std::filesystem::permissions(folder.path().toStdString(), std::filesystem::perms(0755));
    const NoPrivileges nobody;
    EXPECT_EQ(refusal([&] { Library::open(readOnly); }), "Cannot lock this workspace. Check its folder permissions.");
}

TEST_F(LibraryStoreTest, RunningWorkKeepsItsWorkspace)
{
    addProject("Rome");
    for (const LibraryStore::Work work : {LibraryStore::Work::Import, LibraryStore::Work::Export, LibraryStore::Work::Local}) {
        // The handle ends with each round, so every kind of work is shown to block the switch by
        // itself.
        const LibraryStore::Running running = store.begin(work);
        EXPECT_EQ(refusalOf("Other"), busy);
    }
    const GenerationJob *job = addJob(u"generating"_s);
    EXPECT_EQ(refusalOf("Other"), busy);
    // Ends the job's hold on the workspace, so that the refusal below can come only from the
    // import.
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"failed"_s); });

    // Also work that begins while the other workspace is being read.
    std::optional<HeldWorkers> held(std::in_place);
    // The opening can't finish while the workers are held, so the import begins after it. The
    // refusal then shows that running work is looked for again once the reading is done.
    auto opening = store.openWorkspace(folder.filePath(u"Other"_s));
    EXPECT_TRUE(store.isOpening());
    LibraryStore::Running running = store.begin(LibraryStore::Work::Import);
    EXPECT_TRUE(store.importing());
    held.reset();
    EXPECT_EQ(refusal([&] { waited(std::move(opening)); }), busy);
    EXPECT_FALSE(store.isOpening());
    EXPECT_EQ(name(), u"Rome"_s);
    running.reset();
    EXPECT_EQ(refusalOf("Other"), "");
}

TEST_F(LibraryStoreTest, WorkMayEndAfterTheStore)
{
    // The handle of the work outlives the store, and ending it must not reach for what is gone.
    auto ended = std::make_unique<LibraryStore>();
    LibraryStore::Running running = ended->begin(LibraryStore::Work::Local);
    ended.reset();
    running.reset();
}

TEST_F(LibraryStoreTest, TheNewestChoiceWins)
{
    // No opening ends before the last choice is made.
    const auto choices = std::make_shared<QSemaphore>();
    store.addReader([choices](const Library &) -> std::function<void()> {
        // Every opening waits here. Whoever gets the permit hands it on at once, so a single
        // release lets all of them through.
        choices->acquire();
        choices->release();
        return [] {};
    });
    auto first = store.openWorkspace(folder.filePath(u"First"_s));
    auto second = store.openWorkspace(folder.filePath(u"Second"_s));
    choices->release();
    // Nobody cancelled this one; the later choice took its place, and whoever waits for it learns
    // so by the exception.
    EXPECT_THROW(waited(std::move(first)), Cancelled);
    waited(std::move(second));
    EXPECT_EQ(openName(), u"Second"_s);

    // Takes the permit back, which makes the openings below wait again.
    choices->acquire();
    std::vector<QCoro::Task<>> same;
    for (int click = 0; click < 5; ++click)
        same.push_back(store.openWorkspace(folder.filePath(u"Third"_s)));
    choices->release();
    // Choosing the same folder again counts as a new choice, so of five openings the first four
    // are cancelled and the last one wins.
    for (int click = 0; click < 4; ++click)
        EXPECT_THROW(waited(std::move(same[click])), Cancelled);
    waited(std::move(same.back()));
    // Workers take part in an opening, but the library has to live in this thread afterwards,
    // because Qt delivers queued calls in the thread an object lives in.
    EXPECT_EQ(store.library()->thread(), QThread::currentThread());
}

TEST_F(LibraryStoreTest, QuittingNeedNotWaitForAnOpening)
{
    std::optional<HeldWorkers> held(std::in_place);
    // The store is a temporary and gone at the end of this statement, while its opening still
    // waits for a worker. The task has to end with Gone and not touch the store.
    auto opening = std::make_unique<LibraryStore>()->openWorkspace(folder.filePath(u"Other"_s));
    held.reset();
    EXPECT_THROW(waited(std::move(opening)), Lifetime::Gone);
}

TEST_F(LibraryStoreTest, JobsOfAKilledProcessAreInterrupted)
{
    const QUuid queued = addJob(u"queued"_s)->id;
    const QUuid generating = addJob(u"generating"_s)->id;
    const QUuid completed = addJob(u"completed"_s)->id;
    // As another process finds them.
    const QString copy = folder.filePath(u"Copy"_s);
    // In this process the folder itself would give the library that is already open, with its jobs
    // still active. A copy is read anew and has active jobs that nobody works on.
    std::filesystem::copy(store.workspacePath().toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive);
    LibraryStore next;
    waited(next.openWorkspace(copy));
    for (const QUuid &id : {queued, generating}) {
        const GenerationJob *job = next.tables().jobs.record(id);
        EXPECT_EQ(job->status, u"failed"_s);
        EXPECT_EQ(job->detail, u"Interrupted"_s);
        // When the job really ended isn't known, so no time is made up.
        EXPECT_FALSE(job->finishedAt);
    }
    EXPECT_EQ(next.tables().jobs.record(completed)->status, u"completed"_s);
    EXPECT_EQ(next.activeJobs(), 0);
    EXPECT_EQ(store.activeJobs(), 2);
}

TEST_F(LibraryStoreTest, StoresOfOneProcessShareALibraryAndOtherProcessesAreRefused)
{
    LibraryStore second;
    waited(second.openWorkspace(store.workspacePath()));
    EXPECT_EQ(second.library(), store.library());
    // The command is a process of its own and tries the lock without waiting. It fails because the
    // library of this process holds it.
    EXPECT_NE(std::system(("flock --nonblock '" + path(u".pelora/workspace.lock"_s).toStdString() + "' true").c_str()), 0);
}

TEST_F(LibraryStoreTest, AFolderThatVanishesCanBeOpenedAnew)
{
    addProject("Rome");
    std::filesystem::remove_all(store.workspacePath().toStdString());
    EXPECT_NE(refusal([&] { addProject("Oslo"); }), ""); // nothing counts as saved that isn't
    // The refused project doesn't stay in memory either, so the tables show what was saved.
    EXPECT_EQ(store.tables().projects.rows().size(), 1);
    // The path is that of the open workspace, but its folder is gone. The store has to begin a new
    // workspace and not take this for the one it has.
    open();
    EXPECT_TRUE(store.tables().projects.rows().isEmpty());
    addProject("Oslo");
    open(u"Other"_s);
    open();
    EXPECT_EQ(name(), u"Oslo"_s);
}

TEST_F(LibraryStoreTest, AFolderThatIsRenamedStaysTheOpenWorkspace)
{
    const std::shared_ptr<Library> library = store.library();
    ASSERT_TRUE(QDir(folder.path()).rename(u"Pelora"_s, u"Renamed"_s));
    // Asked through the library's own folder, so it also shows that the library still finds its
    // files under the new name.
    const auto size = [&] { return library->workspace().info(libraryFile)->size; };
    const qint64 before = size();
    // The name is this long so that the log grows far beyond what small edits leave in it, and the
    // main file must take it in.
    insert(Project(QString(5'000'000, u'x'), u"folder"_s));
    EXPECT_TRUE(soon([&] { return size() > before; })) << "a long log goes into the database";

    QSignalSpy switched(&store, &LibraryStore::workspaceChanged);
    open(u"Renamed"_s);
    // The library is recognised under its new path and kept, but the path has changed, so
    // listeners are told of a switch.
    EXPECT_EQ(store.library(), library);
    EXPECT_EQ(openName(), u"Renamed"_s);
    EXPECT_EQ(switched.size(), 1);
    // The old name is free now, so opening it begins an empty workspace.
    open();
    EXPECT_TRUE(store.tables().projects.rows().isEmpty());
}

TEST_F(LibraryStoreTest, ALibraryThatIsDeletedIsMissed)
{
    addProject("Rome");
    const Folder workspace = store.library()->workspace();
    workspace.remove(libraryFile);
    // A file that is removed while open still takes writes on Unix, but they vanish when it is
    // closed. So the edit has to be refused though writing would seem to work.
    EXPECT_EQ(refusal([&] { addProject("Oslo"); }), "The library of this workspace was removed, so nothing can be saved in it.");
    // Opening doesn't quietly put an empty library in place of the missing one. The exception
    // leaves that to the caller, and the file stays absent.
    EXPECT_THROW(open(), LibraryMissing);
    EXPECT_FALSE(workspace.exists(libraryFile));

    // With the missing library forgotten, the next opening may begin an empty one.
    WorkspaceMigration::forgetMissingLibrary(workspace);
    open();
    addProject("Oslo");
    open(u"Other"_s);
    open();
    EXPECT_EQ(store.tables().projects.rows().size(), 1);
    EXPECT_EQ(name(), u"Oslo"_s);
}

// As a program does that syncs the folder with another computer.
TEST_F(LibraryStoreTest, ALibraryThatIsReplacedCanBeOpenedAgainAndLosesNothing)
{
    open(u"Elsewhere"_s);
    addProject("Oslo");
    open();
    QThreadPool::globalInstance()->waitForDone(); // the other one closes there
    addProject("Rome");
    const std::string present = path(libraryFile).toStdString();
    // The rename puts the other library under the same name in one step. The path now leads to
    // Oslo, while the open library still has the file with Rome.
    std::filesystem::rename(folder.filePath(u"Elsewhere/"_s + libraryFile).toStdString(), present);
    const std::string replaced = "This workspace was changed elsewhere. Open it again to go on.";
    EXPECT_EQ(refusal([&] { addProject("Bonn"); }), replaced);
    // The log belonged to the file that was replaced. The answer must be the same without it.
    std::filesystem::remove(present + "-wal");
    EXPECT_EQ(refusal([&] { addProject("Bonn"); }), replaced);

    QSignalSpy told(&store, &LibraryStore::failed);
    open();
    EXPECT_EQ(name(), u"Oslo"_s);
    EXPECT_EQ(told.size(), 1) << "that there is another version";
    addProject("Bonn");
    open(u"Other"_s);
    open();
    EXPECT_EQ(store.tables().projects.rows().size(), 2);
    EXPECT_EQ(told.size(), 1) << "once";

    // Rome was set aside under a name of its own. Moved to where a library is expected, the file
    // opens like any other, so nothing of it was lost.
    const QStringList kept = QDir(path(u".pelora"_s)).entryList({u"library.replaced-1.store.other *"_s});
    ASSERT_EQ(kept.size(), 1);
    std::filesystem::create_directories(folder.filePath(u"Kept/.pelora"_s).toStdString());
    std::filesystem::rename(
        path(u".pelora/"_s + kept.first()).toStdString(), folder.filePath(u"Kept/"_s + libraryFile).toStdString());
    open(u"Kept"_s);
    EXPECT_EQ(name(), u"Rome"_s);
}

TEST_F(LibraryStoreTest, OtherVersionsAreToldOfOnceAndKept)
{
    addProject("Rome");
    open(u"Other"_s);
    // The first four belong to the library, the other two to the saved prompts and the spending
    // history. The message names each of these once, however many files there are.
    const QString names[] = {u"library.sync-conflict-20261229-110500-ABCDEFG.store"_s,
        u"library (In Konflikt stehende Kopie von Ida 2026-12-29).store"_s, u"library (1).store"_s, u"library.lost-1.store-wal"_s,
        u"prompts.sync-conflict-20261229-110500-ABCDEFG.json"_s, u"charges.replaced-1.json"_s};
    const Folder workspace(folder.filePath(u"Pelora"_s));
    for (const QString &name : names)
        workspace.write(u".pelora/"_s + name, name.toUtf8());

    QSignalSpy told(&store, &LibraryStore::failed);
    open();
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told.first().first().toString().startsWith(
        u"Two computers have changed your library and saved prompts and spending history, "_s));
    EXPECT_EQ(name(), u"Rome"_s);
    // Each file holds its own name as content, so this shows that it was renamed and not changed.
    // Under the new name it no longer counts as news at the next opening.
    for (const QString &name : names) {
        const QStringList kept = QDir(path(u".pelora"_s)).entryList({name + u".other *"_s});
        ASSERT_EQ(kept.size(), 1) << name.toStdString();
        EXPECT_EQ(workspace.read(u".pelora/"_s + kept.first()), name.toUtf8());
    }
    open(u"Other"_s);
    open();
    EXPECT_EQ(told.size(), 1);
}

// Like a disk that was unplugged, whose folders the system still shows.
TEST_F(LibraryStoreTest, AWorkspaceThatTakesNothingAnyMoreCanBeLeft)
{
    Notes notes;
    store.addSideFile(notes);
    open(u"Other"_s);
    // While paused, persisting leaves the change unsaved, so there is something to lose.
    notes.setPaused(true);
    notes.persist();
    const std::string own = path(u".pelora"_s).toStdString();
    std::filesystem::permissions(own, std::filesystem::perms(0555));
    {
        const NoPrivileges nobody;
        // The folder is there but takes nothing. This has to be the exception that can be answered
        // with consent, or the user could never leave the workspace.
        EXPECT_THROW(open(), UnsavedChanges);
    }
    // Without the right to write, the temporary folder couldn't be cleared away.
    std::filesystem::permissions(own, std::filesystem::perms(0755));
}

TEST_F(LibraryStoreTest, SideFilesGoWithTheirWorkspace)
{
    Notes notes;
    store.addSideFile(notes);
    open(u"Other"_s);
    notes.entries = {u"other"_s};
    notes.persist();
    open();
    // The entries were saved with the other workspace and must not be carried over into this one.
    EXPECT_TRUE(notes.entries.isEmpty());
    notes.entries = {u"first"_s};
    notes.persist();
    open(u"Other"_s);
    EXPECT_EQ(notes.entries, QStringList(u"other"_s));

    // What can't be saved is lost only with the user's consent, and only where nothing else helps.
    notes.setPaused(true);
    notes.persist();
    // The folder still exists, so saving can still succeed. The user is sent to try that first and
    // isn't offered to lose anything.
    EXPECT_EQ(refusalOf("Pelora"),
        "Some changes haven’t been saved. Open Workspace Health and choose Try Saving Again before switching workspaces.");
    std::filesystem::remove_all(store.workspacePath().toStdString());
    // With the folder gone, trying again can't help. Now the exception is thrown that
    // Unsaved::Lose answers.
    EXPECT_THROW(open(), UnsavedChanges);
    waited(store.openWorkspace(folder.filePath(u"Pelora"_s), LibraryStore::Unsaved::Lose));
    EXPECT_EQ(notes.entries, QStringList(u"first"_s));
}

TEST_F(LibraryStoreTest, AHeldEditEndsItsJobAndIsLostOnlyWithConsent)
{
    const GenerationJob *job = addJob(u"generating"_s);
    std::filesystem::remove_all(store.workspacePath().toStdString());
    // The folder is gone, so the edit can't be written and is held. It counts for the job at once,
    // or a job that has ended would keep the store busy and the workspace couldn't be left.
    store.library()->editOrHold([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"failed"_s); });
    EXPECT_FALSE(store.isBusy());
    EXPECT_THROW(open(u"Other"_s), UnsavedChanges);
    waited(store.openWorkspace(folder.filePath(u"Other"_s), LibraryStore::Unsaved::Lose));
    EXPECT_TRUE(store.tables().jobs.rows().isEmpty());
}

using UnpluggedWorkspace = DiskTest;

TEST_F(UnpluggedWorkspace, KeepsWhatAnotherComputerHasSavedThere)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        LibraryStore store;
        waited(store.openWorkspace(workspace()));
        LibraryStore::Running running = store.begin(LibraryStore::Work::Import); // so that it can't be opened anew at once
        disk.unplug();
        EXPECT_FALSE(store.library()->checkDisk());
        std::optional<std::array<HeldWorkers, 2>> held(std::in_place); // a library that opens lets one more begin
        // Saved while the disk is away. What the workers have to do for it waits until the other
        // computer's file lies there.
        store.prompts().save(u"begun"_s);
        disk.plugIn();
        const Folder there(workspace());
        const QString file = u".pelora/prompts.json"_s;
        // The lock file no longer has the mark of this library, which tells it that someone else
        // had the workspace in the meantime.
        there.write(u".pelora/workspace.lock"_s, "the other computer's mark");
        there.write(file, encodeJson(QList<SavedPrompt>{{.text = u"there"_s}}));
        expectDisk(*store.library());
        held.reset();

        store.prompts().save(u"here"_s);
        // The save is refused and "there" stays in the file, because writing the list from here
        // would replace it.
        EXPECT_EQ(failureOf(store.prompts().saved()), ChangedElsewhere().message());
        running.reset();
        EXPECT_THROW(waited(store.openWorkspace(workspace())), UnsavedChanges);
        // Gives up "begun" and "here" and reads what the other computer left, so one entry
        // remains. From then on saving works again.
        waited(store.openWorkspace(workspace(), LibraryStore::Unsaved::Lose));
        ASSERT_EQ(store.prompts().entries.size(), 1);
        EXPECT_EQ(store.prompts().entries.first().text, u"there"_s);
        store.prompts().save(u"here"_s);
        EXPECT_EQ(failureOf(store.prompts().saved()), QString());
    }).succeeded());
}

// The library hasn't gone on with the disk yet, or can't, and the user goes on working.
TEST_F(UnpluggedWorkspace, KeepsWhatIsThereWhileItIsRefused)
{
    using Hindrance = std::shared_ptr<void>; // for as long as it lives
    const QString lockFile = u".pelora/workspace.lock"_s;
    const struct {
        const char *name;
        std::function<Hindrance(const Folder &there)> hinder;
    } cases[] = {
        {"open elsewhere",
            [&](const Folder &there) {
                const QByteArray name = QFile::encodeName(there.absolute(lockFile));
                // A flock belongs to the open file and not to the process, so a lock taken through
                // this second descriptor keeps the library out even within one process.
                const auto lock = std::make_shared<Descriptor>(::open(name.constData(), O_RDWR | O_CLOEXEC));
                EXPECT_EQ(flock(*lock, LOCK_EX | LOCK_NB), 0);
                return lock;
            }},
        {"being opened",
            [](const Folder &there) {
                const auto library = std::make_shared<Database>(there.absolute(libraryFile), Database::Open::ToWrite);
                // Takes SQLite's write lock at once, without writing anything, and keeps it until
                // the connection is closed with the hindrance.
                library->run("BEGIN IMMEDIATE");
                return library;
            }},
        {"of a newer version",
            [](const Folder &there) {
                // The number stays in the file, so nothing has to be held.
                there.write(u".pelora/schema-version"_s, "99");
                return nullptr;
            }},
    };
    for (const auto &[name, hinder] : cases) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
            LibraryStore store;
            waited(store.openWorkspace(workspace()));
            bool isRefused = false;
            QObject::connect(store.library().get(), &Library::diskRefused, [&] { isRefused = true; });
            disk.unplug();
            EXPECT_FALSE(store.library()->checkDisk());
            disk.plugIn();
            const Folder there(workspace());
            const QString file = u".pelora/prompts.json"_s;
            const QByteArray mark = "the other computer's mark";
            const QByteArray prompts = encodeJson(QList<SavedPrompt>{{.text = u"there"_s}});
            there.write(lockFile, mark);
            there.write(file, prompts);
            const Hindrance hindrance = hinder(there);
            // Either the library reports that it is refused, or it goes on and puts its own mark
            // into the lock file. Saving before one of these would test just the time before the
            // disk was looked at.
            EXPECT_TRUE(soon([&] { return isRefused || there.read(lockFile) != mark; }));

            store.prompts().save(u"here"_s);
            // Waits for a write that may have begun, so that the file isn't read too early.
            waited(store.prompts().written());
            // Compared byte for byte: whichever hindrance there was, the other computer's prompts
            // must not be overwritten.
            EXPECT_EQ(there.read(file), prompts);
        }).succeeded());
    }
}
