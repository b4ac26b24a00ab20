#include "store/store_test.h"
#include "support/faults.h"
#include "workspace/schema_migration.h"

#include <QSemaphore>
#include <QSignalSpy>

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
    QString name() const { return store.tables().projects.rows().value(0)->name; }
    void addProject(const char *name) { insert(Project(QString::fromLatin1(name), QStringLiteral("folder"))); }
};

class Notes : public SideFile<QStringList> {
public:
    Notes()
        : SideFile(QStringLiteral("notes.json"), QStringLiteral("notes"), {})
    {
    }
};

} // namespace

TEST_F(LibraryStoreTest, SwitchesBetweenWorkspaces)
{
    LibraryStore fresh;
    EXPECT_TRUE(fresh.tables().projects.rows().isEmpty());
    EXPECT_EQ(refusal([&] { fresh.requireLibrary(); }), "Choose a workspace first.");

    QSignalSpy changed(&store, &LibraryStore::changed);
    QSignalSpy switched(&store, &LibraryStore::workspaceChanged);
    const quint64 before = store.revision(LibraryTable::projects);
    addProject("Rome");
    const quint64 after = store.revision(LibraryTable::projects);
    EXPECT_GT(after, before);
    EXPECT_EQ(changed.size(), 1);
    open(QStringLiteral("Other"));
    EXPECT_EQ(switched.size(), 1);
    EXPECT_GT(store.revision(LibraryTable::projects), after);
    EXPECT_TRUE(store.tables().projects.rows().isEmpty());
    addProject("Oslo");
    open();
    EXPECT_EQ(name(), QStringLiteral("Rome"));
    open();
    EXPECT_EQ(switched.size(), 2);
}

TEST_F(LibraryStoreTest, AWorkspaceThatCannotBeOpenedLeavesTheOpenOneAlone)
{
    addProject("Rome");
    const auto folderOf = [&](const char *name) { return folder.filePath(QString::fromLatin1(name)); };
    Folder(folderOf("Foreign/.pelora"), true).write(QStringLiteral("library.store"), "no database");
    Folder(folderOf("Newer/.pelora"), true).write(QStringLiteral("schema-version"), "8");
    Folder(folder.path()).write(QStringLiteral("File"), "no folder");
    Folder(folderOf("Linked"), true);
    std::filesystem::create_directory_symlink(
        folderOf("Foreign/.pelora").toStdString(), folderOf("Linked/.pelora").toStdString());

    for (const char *name : {"Foreign", "Newer", "File", "Linked"})
        EXPECT_NE(refusalOf(name), "") << name;
    EXPECT_EQ(openName(), QStringLiteral("Pelora"));
    addProject("Oslo");
    open(QStringLiteral("Other"));
    open();
    EXPECT_EQ(store.tables().projects.rows().size(), 2);
}

TEST_F(LibraryStoreTest, AReadOnlyFolderIsRefused)
{
    const QString readOnly = folder.filePath(QStringLiteral("ReadOnly"));
    Folder(readOnly + QStringLiteral("/.pelora"), true);
    std::filesystem::permissions((readOnly + QStringLiteral("/.pelora")).toStdString(), std::filesystem::perms(0555));
    std::filesystem::permissions(folder.path().toStdString(), std::filesystem::perms(0755));
    const NoPrivileges nobody;
    EXPECT_EQ(refusal([&] { Library::open(readOnly); }), "Cannot lock this workspace. Check its folder permissions.");
}

TEST_F(LibraryStoreTest, RunningWorkKeepsItsWorkspace)
{
    addProject("Rome");
    for (const LibraryStore::Work work : {LibraryStore::Work::Import, LibraryStore::Work::Export, LibraryStore::Work::Local}) {
        const LibraryStore::Running running = store.begin(work);
        EXPECT_EQ(refusalOf("Other"), busy);
    }
    const GenerationJob *job = addJob(QStringLiteral("generating"));
    EXPECT_EQ(refusalOf("Other"), busy);
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, QStringLiteral("failed")); });

    // Also work that begins while the other workspace is being read.
    auto opening = store.openWorkspace(folder.filePath(QStringLiteral("Other")));
    EXPECT_TRUE(store.isOpening());
    LibraryStore::Running running = store.begin(LibraryStore::Work::Import);
    EXPECT_TRUE(store.importing());
    EXPECT_EQ(refusal([&] { waited(std::move(opening)); }), busy);
    EXPECT_FALSE(store.isOpening());
    EXPECT_EQ(name(), QStringLiteral("Rome"));
    running.reset();
    EXPECT_EQ(refusalOf("Other"), "");
}

TEST_F(LibraryStoreTest, TheNewestChoiceWins)
{
    // No opening ends before the last choice is made.
    const auto choices = std::make_shared<QSemaphore>();
    store.addReader([choices](const Library &) -> std::function<void()> {
        choices->acquire();
        choices->release();
        return [] {};
    });
    auto first = store.openWorkspace(folder.filePath(QStringLiteral("First")));
    auto second = store.openWorkspace(folder.filePath(QStringLiteral("Second")));
    choices->release();
    EXPECT_THROW(waited(std::move(first)), Cancelled);
    waited(std::move(second));
    EXPECT_EQ(openName(), QStringLiteral("Second"));

    choices->acquire();
    std::vector<QCoro::Task<>> same;
    for (int click = 0; click < 5; ++click)
        same.push_back(store.openWorkspace(folder.filePath(QStringLiteral("Third"))));
    choices->release();
    for (int click = 0; click < 4; ++click)
        EXPECT_THROW(waited(std::move(same[click])), Cancelled);
    waited(std::move(same.back()));
    EXPECT_EQ(store.library()->thread(), QThread::currentThread());
}

TEST_F(LibraryStoreTest, QuittingNeedNotWaitForAnOpening)
{
    auto opening = std::make_unique<LibraryStore>()->openWorkspace(folder.filePath(QStringLiteral("Other")));
    EXPECT_THROW(waited(std::move(opening)), Cancelled);
}

TEST_F(LibraryStoreTest, JobsOfAKilledProcessAreInterrupted)
{
    const QUuid queued = addJob(QStringLiteral("queued"))->id;
    const QUuid generating = addJob(QStringLiteral("generating"))->id;
    const QUuid completed = addJob(QStringLiteral("completed"))->id;
    // As another process finds them.
    const QString copy = folder.filePath(QStringLiteral("Copy"));
    std::filesystem::copy(store.workspacePath().toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive);
    LibraryStore next;
    waited(next.openWorkspace(copy));
    for (const QUuid &id : {queued, generating}) {
        const GenerationJob *job = next.tables().jobs.record(id);
        EXPECT_EQ(job->status, QStringLiteral("failed"));
        EXPECT_EQ(job->detail, QStringLiteral("Interrupted"));
        EXPECT_FALSE(job->finishedAt);
    }
    EXPECT_EQ(next.tables().jobs.record(completed)->status, QStringLiteral("completed"));
    EXPECT_EQ(next.activeJobs(), 0);
    EXPECT_EQ(store.activeJobs(), 2);
}

TEST_F(LibraryStoreTest, StoresOfOneProcessShareALibraryAndOtherProcessesAreRefused)
{
    LibraryStore second;
    waited(second.openWorkspace(store.workspacePath()));
    EXPECT_EQ(second.library(), store.library());
    EXPECT_NE(
        std::system(("flock --nonblock '" + path(QStringLiteral(".pelora/workspace.lock")).toStdString() + "' true").c_str()), 0);
}

TEST_F(LibraryStoreTest, AFolderThatVanishesCanBeOpenedAnew)
{
    addProject("Rome");
    std::filesystem::remove_all(store.workspacePath().toStdString());
    EXPECT_NE(refusal([&] { addProject("Oslo"); }), ""); // nothing counts as saved that isn't
    EXPECT_EQ(store.tables().projects.rows().size(), 1);
    open();
    EXPECT_TRUE(store.tables().projects.rows().isEmpty());
    addProject("Oslo");
    open(QStringLiteral("Other"));
    open();
    EXPECT_EQ(name(), QStringLiteral("Oslo"));
}

TEST_F(LibraryStoreTest, AFolderThatIsRenamedStaysTheOpenWorkspace)
{
    const std::shared_ptr<Library> library = store.library();
    ASSERT_TRUE(QDir(folder.path()).rename(QStringLiteral("Pelora"), QStringLiteral("Renamed")));
    const auto size = [&] { return library->workspace().info(libraryFile)->size; };
    const qint64 before = size();
    insert(Project(QString(5'000'000, u'x'), QStringLiteral("folder")));
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_GT(size(), before) << "a long log goes into the database";

    QSignalSpy switched(&store, &LibraryStore::workspaceChanged);
    open(QStringLiteral("Renamed"));
    EXPECT_EQ(store.library(), library);
    EXPECT_EQ(openName(), QStringLiteral("Renamed"));
    EXPECT_EQ(switched.size(), 1);
    open();
    EXPECT_TRUE(store.tables().projects.rows().isEmpty());
}

TEST_F(LibraryStoreTest, ALibraryThatIsDeletedIsMissed)
{
    addProject("Rome");
    const Folder workspace = store.library()->workspace();
    workspace.remove(libraryFile);
    EXPECT_EQ(refusal([&] { addProject("Oslo"); }),
        "The library of this workspace was removed or replaced, so nothing can be saved in it.");
    EXPECT_THROW(open(), LibraryMissing);
    EXPECT_FALSE(workspace.exists(libraryFile));

    WorkspaceMigration::forgetMissingLibrary(workspace);
    open();
    addProject("Oslo");
    open(QStringLiteral("Other"));
    open();
    EXPECT_EQ(store.tables().projects.rows().size(), 1);
    EXPECT_EQ(name(), QStringLiteral("Oslo"));
}

// Like a disk that was unplugged, whose folders the system still shows.
TEST_F(LibraryStoreTest, AWorkspaceThatTakesNothingAnyMoreCanBeLeft)
{
    Notes notes;
    store.addSideFile(notes);
    open(QStringLiteral("Other"));
    notes.setPaused(true);
    notes.persist();
    const std::string own = path(QStringLiteral(".pelora")).toStdString();
    std::filesystem::permissions(own, std::filesystem::perms(0555));
    {
        const NoPrivileges nobody;
        EXPECT_THROW(open(), UnsavedChanges);
    }
    std::filesystem::permissions(own, std::filesystem::perms(0755));
}

TEST_F(LibraryStoreTest, SideFilesGoWithTheirWorkspace)
{
    Notes notes;
    store.addSideFile(notes);
    open(QStringLiteral("Other"));
    notes.entries = {QStringLiteral("other")};
    notes.persist();
    open();
    EXPECT_TRUE(notes.entries.isEmpty());
    notes.entries = {QStringLiteral("first")};
    notes.persist();
    open(QStringLiteral("Other"));
    EXPECT_EQ(notes.entries, QStringList(QStringLiteral("other")));

    // What can't be saved is lost only with the user's consent, and only where nothing else helps.
    notes.setPaused(true);
    notes.persist();
    EXPECT_EQ(refusalOf("Pelora"),
        "Some changes haven’t been saved. Open Workspace Health and choose Try Saving Again before switching workspaces.");
    std::filesystem::remove_all(store.workspacePath().toStdString());
    EXPECT_THROW(open(), UnsavedChanges);
    waited(store.openWorkspace(folder.filePath(QStringLiteral("Pelora")), LibraryStore::Unsaved::Lose));
    EXPECT_EQ(notes.entries, QStringList(QStringLiteral("first")));
}

TEST_F(LibraryStoreTest, AHeldEditEndsItsJobAndIsLostOnlyWithConsent)
{
    const GenerationJob *job = addJob(QStringLiteral("generating"));
    std::filesystem::remove_all(store.workspacePath().toStdString());
    store.library()->editOrHold([&](Edit &edit) { edit.set(job, &GenerationJob::status, QStringLiteral("failed")); });
    EXPECT_FALSE(store.isBusy());
    EXPECT_THROW(open(QStringLiteral("Other")), UnsavedChanges);
    waited(store.openWorkspace(folder.filePath(QStringLiteral("Other")), LibraryStore::Unsaved::Lose));
    EXPECT_TRUE(store.tables().jobs.rows().isEmpty());
}

TEST_F(LibraryStoreTest, KeepsWhatPanelsLeaveUnfinished)
{
    const QUuid a = QUuid::createUuid();
    const QUuid b = QUuid::createUuid();
    const QMap<QString, QString> fields{{QStringLiteral("text"), QStringLiteral("greener")}};
    store.keepPanelDraft(QStringLiteral("edit"), a, fields);
    EXPECT_EQ(store.panelDraft(QStringLiteral("edit"), a), fields);
    EXPECT_TRUE(store.panelDraft(QStringLiteral("edit"), b).isEmpty());
    store.keepPanelDraft(QStringLiteral("edit"), a, {});
    EXPECT_TRUE(store.panelDraft(QStringLiteral("edit"), a).isEmpty());

    const QList<MarkupBox> boxes{{0.1, 0.2, 0.3, 0.4, QStringLiteral("hat")}};
    store.setMarks(a, boxes);
    EXPECT_EQ(store.marks(a), boxes);
    EXPECT_TRUE(store.marks(b).isEmpty());
    store.setMarks(b, {});
    EXPECT_TRUE(store.marks(a).isEmpty());
}
