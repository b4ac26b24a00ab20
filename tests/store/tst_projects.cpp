/*
 * Checks that projects and items stay in step with their folders and files on disk. Projects
 * carries out creating, deleting, moving and renaming on the fixture's store, and Undo takes such
 * steps back or repeats them on the same store. Calls that work on files are passed through
 * waited() before their results are read, and refusal() turns a rejected call into its message,
 * with an empty text for success. The final test starts this same program as a child that moves
 * items without end, kills it at different moments and then examines the workspace.
 */
#include "base/task.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "store/undo.h"

#include <QProcess>
#include <QSemaphore>

#include <filesystem>

namespace {

class ProjectsTest : public StoreTest {
protected:
    // Returns the path in the item's record and also checks that a file is there, so comparing its
    // result tests the record and the disk at once.
    std::string fileOf(const QUuid &id) const
    {
        const QString file = asset(id).localFilePath;
        EXPECT_TRUE(QFileInfo(path(file)).isFile()) << file.toStdString();
        return file.toStdString();
    }

    // The base class is constructed first, so the store exists by the time this member takes it.
    Projects projects{store};
};

} // namespace

TEST_F(ProjectsTest, AProjectHasAFolderThatKeepsItsName)
{
    const QUuid id = projects.createProject(u"  Summer in Rome "_s);
    // This pointer stays in use across the edits below: renaming and archiving change the record
    // in place.
    const Project *project = store.tables().projects.record(id);
    EXPECT_EQ(project->name, u"Summer in Rome"_s);
    EXPECT_TRUE(project->rootFolder.startsWith(u"Summer-in-Rome-"_s));
    EXPECT_TRUE(QFileInfo(path(project->rootFolder + u"/thumbnails"_s)).isDir());
    const QString folder = project->rootFolder;
    projects.renameProject(id, u" Winter "_s);
    EXPECT_EQ(project->name, u"Winter"_s);
    // Only the name changes. The folder keeps its first name, so the paths of the files inside
    // stay valid.
    EXPECT_EQ(project->rootFolder, folder);
    EXPECT_EQ(refusal([&] { projects.renameProject(id, u"  "_s); }), "Give your project a name.");
    EXPECT_EQ(refusal([&] { projects.createProject({}); }), "Give your project a name.");
    projects.archiveProject(id, true);
    EXPECT_TRUE(project->archived);
    // The refused calls left no step behind; only what was really done is listed.
    EXPECT_EQ(undoSteps().join(u',').toStdString(), "Create Project,Rename Project,Archive Project");
    projects.archiveProject(id, false);
    EXPECT_FALSE(project->archived);
}

TEST_F(ProjectsTest, ADeletedProjectLeavesItsThingsBehind)
{
    // Stands for something outside the tables that refers to projects. The store reads its links
    // through projects() and hands them back through restoreProjects(), which lets a deletion and
    // its undo cover them too. Inside this struct, Projects is the map type inherited from
    // ProjectLinks, not the class under test.
    struct WatchedFolders : ProjectLinks {
        Projects projects() const override { return folders; }
        void restoreProjects(const Projects &projects) override
        {
            // Only folders that are still known are changed. One that the given map lacks keeps
            // its present project, and a key found only in the given map is not added.
            for (auto folder = folders.begin(); folder != folders.end(); ++folder)
                *folder = projects.value(folder.key(), *folder);
        }
        Projects folders;
    };
    const QUuid id = projects.createProject(u"Autumn"_s), other = projects.createProject(u"Spring"_s);
    const QUuid watched = QUuid::createUuid(), elsewhere = QUuid::createUuid(), charge = QUuid::createUuid();
    WatchedFolders folders;
    folders.folders = {{watched, id}, {elsewhere, other}};
    store.addProjectLinks(folders);
    store.extraCharges().add({{.id = charge, .projectID = id}});

    const QUuid live = addAsset(), old = addAsset(u"Inbox/generated/b.png"_s);
    const GenerationJob *job = addJob(u"completed"_s);
    const ContactSheet *sheet = insert(ContactSheet(id, u"Foxes"_s, std::nullopt, {live}, Date{1}));
    store.library()->edit([&](Edit &edit) {
        edit.set(&asset(live), &Asset::projectID, std::optional(id));
        edit.set(&asset(old), &Asset::projectID, std::optional(id));
        // An early date of its own, to show later that deleting the project does not overwrite the
        // time at which an item was already trashed.
        edit.set(&asset(old), &Asset::deletedAt, std::optional(Date{5}));
        edit.set(job, &GenerationJob::projectID, std::optional(id));
        // The number becomes the first part of the id, so names() can fetch references 1 to 4 in a
        // fixed order. Number 9 belongs to no project and already holds the name Hero there.
        const std::tuple<const char *, std::optional<QUuid>, quint32> names[] = {
            {"Hero", std::nullopt, 9}, {"Hero", id, 1}, {"hero!", id, 2}, {"Fox", id, 3}, {"hero", other, 4}};
        for (const auto &[name, project, number] : names) {
            SavedReference reference(QString::fromLatin1(name), u"Generic"_s, project, {live}, {}, {});
            reference.id = QUuid(number, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
            edit.insert(reference);
        }
    });
    const auto names = [&] {
        QStringList all;
        for (quint32 number : {1, 2, 3, 4}) {
            const SavedReference *reference = store.tables().savedReferences.record(QUuid(number, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
            // The star marks a reference that still belongs to a project.
            all.append(reference->name + (reference->projectID ? "*" : ""));
        }
        return all.join(u',').toStdString();
    };
    const auto remove = [&] { waited(projects.deleteArchivedProject(id)); };
    EXPECT_EQ(refusal(remove), "Archive the project before deleting it.");
    projects.archiveProject(id, true);
    // Each kind of work blocks the deletion for as long as the handle lives. It goes at the end of
    // each pass, which is why the deletion succeeds after the loop.
    for (const LibraryStore::Work work : {LibraryStore::Work::Import, LibraryStore::Work::Export, LibraryStore::Work::Local}) {
        const auto running = store.begin(work);
        EXPECT_EQ(refusal(remove), "Wait for generations, imports and exports to finish before deleting a project.");
    }

    Undo undo(store);
    remove();
    EXPECT_EQ(refusal(remove), "Project unavailable.");
    // The first pass checks the deletion itself, the second what redo made of it. Both passes end
    // with redo, so the project is gone again after the loop.
    for (int time = 0; time < 2; ++time) {
        EXPECT_FALSE(store.tables().projects.record(id));
        EXPECT_FALSE(asset(live).projectID || asset(old).projectID || sheet->projectID || job->projectID);
        EXPECT_EQ(asset(old).deletedAt, Date{5});
        // The item and the sheet go to the trash with one and the same time.
        EXPECT_TRUE(asset(live).deletedAt && asset(live).deletedAt == sheet->deletedAt);
        // Leaving the project, Hero meets number 9 and becomes "Hero Autumn". Case and punctuation
        // do not count, so "hero!" clashes as well, and "hero! Autumn" would match the name just
        // given, hence the 2. Fox has no rival, and the other project's hero is not touched.
        EXPECT_EQ(names(), "Hero Autumn,hero! Autumn 2,Fox,hero*");
        EXPECT_EQ(folders.folders, (ProjectLinks::Projects{{watched, std::nullopt}, {elsewhere, other}}));
        EXPECT_FALSE(store.extraCharges().find(charge)->projectID);

        waited(undo.applyHistory(HistoryAction::undo));
        EXPECT_TRUE(store.tables().projects.record(id));
        EXPECT_TRUE(asset(live).projectID == id && !asset(live).deletedAt && job->projectID == id && !sheet->deletedAt);
        EXPECT_EQ(names(), "Hero*,hero!*,Fox*,hero*");
        EXPECT_EQ(folders.folders, (ProjectLinks::Projects{{watched, id}, {elsewhere, other}}));
        EXPECT_EQ(store.extraCharges().find(charge)->projectID, id);
        waited(undo.applyHistory(HistoryAction::redo));
    }
    // Deleting the project moved no file: the item is in the trash, but its file lies where it
    // was.
    EXPECT_EQ(fileOf(live), "Inbox/generated/a.png");
}

TEST_F(ProjectsTest, RenamingAnItemRenamesItsFile)
{
    const QUuid id = addAsset(u"Inbox/generated/a.PNG"_s);
    const struct {
        const char *typed;
        // A typed image extension is dropped and the file's own one stays, capitals included.
        // Other dots and spaces turn into dashes, so "Mr. Smith" gives Mr-Smith. Nothing typed
        // gives Untitled, and the parts of a path are stripped, so a name cannot lead to another
        // folder.
        const char *file;
    } cases[] = {{"Sunset.jpg", "Sunset.PNG"}, {"Mr. Smith", "Mr-Smith.PNG"}, {"Hero v1.2", "Hero-v1-2.PNG"},
        {"", "Untitled.PNG"}, {"../../x", "x.PNG"}};
    for (const auto &[typed, file] : cases) {
        waited(projects.renameItem(id, QString::fromLatin1(typed)));
        EXPECT_EQ(fileOf(id), std::string("Inbox/generated/") + file);
    }
    EXPECT_EQ(undoSteps().size(), 5);
    // The item has this name already, so nothing is done and no undo step is added.
    waited(projects.renameItem(id, u"x"_s));
    EXPECT_EQ(undoSteps().size(), 5);

    // No record knows this file. It is in the way merely by being on the disk.
    writeFile(u"Inbox/generated/taken.PNG"_s, "other");
    EXPECT_EQ(refusal([&] { waited(projects.renameItem(id, u"taken"_s)); }), "A file with this name already exists.");
    EXPECT_EQ(fileOf(id), "Inbox/generated/x.PNG");
    EXPECT_EQ(refusal([&] { waited(projects.renameItem(id, u"Taken"_s)); }), "A file with this name already exists.")
        << "many disks take both for one";
    // A change of case alone must be allowed, although a comparison that ignores case finds the
    // item's own file under the new name.
    waited(projects.renameItem(id, u"X"_s));
    EXPECT_EQ(fileOf(id), "Inbox/generated/X.PNG");
    // The names differ only in the dotless and the dotted i, which must not be taken for the same
    // letter.
    writeFile(u"Inbox/generated/açık.PNG"_s);
    waited(projects.renameItem(id, u"açik"_s));
    EXPECT_EQ(fileOf(id), "Inbox/generated/açik.PNG") << "two words in Turkish";
    // None of the renames wrote over the file that was in the way.
    EXPECT_EQ(store.library()->workspace().read(u"Inbox/generated/taken.PNG"_s), "other");

    // A queued job still needs the file under the name it knows.
    addJob(u"queued"_s, {id});
    EXPECT_EQ(refusal([&] { waited(projects.renameItem(id, u"y"_s)); }),
        "Wait for generations using this reference to finish before renaming it.");
}

TEST_F(ProjectsTest, ANewFileTakesNoNameThatARenamedItemHasInOtherLetters)
{
    const QUuid id = addAsset(u"Inbox/generated/dog-001.png"_s);
    // Builds a new UniqueNames for each call, so names are looked up as they stand after the
    // rename.
    const auto newName = [&](const QString &stem) {
        return UniqueNames(store.library()->workspace()).uniquePath(u"Inbox/generated"_s, stem, u"png"_s).toStdString();
    };
    EXPECT_EQ(newName(u"dog"_s), "Inbox/generated/dog-002.png");
    waited(projects.renameItem(id, u"Cat-001"_s));
    // Cat-001 counts as cat-001, so the next free number is 2. Otherwise the new file would
    // collide with it on a disk that ignores case.
    EXPECT_EQ(newName(u"cat"_s), "Inbox/generated/cat-002.png");
}

TEST_F(ProjectsTest, ItemsMoveWithTheirFiles)
{
    const QUuid project = projects.createProject(u"Rome"_s);
    const QString root = store.tables().projects.record(project)->rootFolder;
    const QUuid made = addAsset(u"Inbox/generated/a.png"_s);
    const QUuid imported = addAsset(u"Inbox/imported/a.png"_s);
    store.library()->edit([&](Edit &edit) { edit.set(&asset(imported), &Asset::importedAt, Date::now()); });
    // Without its thumbnail the item must still move; the move then clears the path instead of
    // failing.
    QFile::remove(path(*asset(imported).thumbnailFilePath));

    // An item listed twice is moved once. A second move would give it another number and fail the
    // next check.
    waited(projects.moveItems({made, imported, made}, project));
    EXPECT_EQ(fileOf(made), root.toStdString() + "/generated/a-001.png");
    // The imported item goes below imported, apart from the generated one, so both can be called
    // a-001.
    EXPECT_EQ(fileOf(imported), root.toStdString() + "/imported/a-001.png");
    EXPECT_TRUE(QFileInfo::exists(path(*asset(made).thumbnailFilePath)));
    EXPECT_TRUE(asset(made).thumbnailFilePath->startsWith(root));
    EXPECT_FALSE(asset(imported).thumbnailFilePath); // to be drawn again
    EXPECT_EQ(asset(made).projectID, project);

    waited(projects.moveItems({made}, std::nullopt));
    // The new number is added to the whole old stem, a-001, rather than replacing the number that
    // it ends with.
    EXPECT_EQ(fileOf(made), "Inbox/generated/a-001-001.png");
    // The item already lies there, so neither its file nor the list of undo steps changes.
    waited(projects.moveItems({made}, std::nullopt));
    EXPECT_EQ(undoSteps().join(u',').toStdString(), "Create Project,Move Items,Move Items");
}

TEST_F(ProjectsTest, UndoWaitsForWorkThatReliesOnTheItems)
{
    Undo undo(store);
    const QUuid id = addAsset();
    // Adding an item directly to the store, as the fixture does, leaves nothing to undo.
    EXPECT_FALSE(undo.canUndoLibrary());
    waited(projects.renameItem(id, u"b"_s));
    const GenerationJob *job = addJob(u"queued"_s);
    // The job was not given this item, yet being queued is enough to hold back undo.
    EXPECT_FALSE(undo.canUndoLibrary());
    // Asking for undo all the same does nothing: the file keeps its new name, and the step remains
    // for later.
    waited(undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(fileOf(id), "Inbox/generated/b.png");
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"completed"_s); });
    EXPECT_TRUE(undo.canUndoLibrary());
    waited(undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(fileOf(id), "Inbox/generated/a.png");
    // Kept in a variable so that the export is still running during the check below.
    const auto exporting = store.begin(LibraryStore::Work::Export);
    EXPECT_FALSE(undo.canRedoLibrary());
}

TEST_F(ProjectsTest, RenamingNeedNotWaitForLongWork)
{
    const QUuid id = addAsset();
    QThreadPool &pool = *QThreadPool::globalInstance();
    // Fills the shared thread pool with tasks that sleep on the semaphore. A rename that needed a
    // thread of this pool would not get one, and the test would hang.
    QSemaphore end;
    for (int worker = 0; worker < pool.maxThreadCount(); ++worker)
        onWorker([&end] { end.acquire(); });
    waited(projects.renameItem(id, u"b"_s));
    // One permit for each blocked task. Waiting for the pool afterwards matters because the tasks
    // refer to the local semaphore, which must outlive them.
    end.release(pool.maxThreadCount());
    pool.waitForDone();
    EXPECT_EQ(fileOf(id), "Inbox/generated/b.png");
}

TEST_F(ProjectsTest, AFailedMovePutsEverythingBack)
{
    const QUuid project = projects.createProject(u"Rome"_s);
    const QUuid first = addAsset(u"Inbox/generated/a.png"_s);
    const QUuid second = addAsset(u"Inbox/generated/b.png"_s);
    // The second item's file is missing, so the move cannot succeed as a whole and the first item
    // has to be back in its place.
    QFile::remove(path(u"Inbox/generated/b.png"_s));
    EXPECT_NE(refusal([&] { waited(projects.moveItems({first, second}, project)); }), "");
    // Put back only because fileOf() expects a file for the second item as well.
    writeFile(u"Inbox/generated/b.png"_s);
    EXPECT_EQ(fileOf(first), "Inbox/generated/a.png");
    EXPECT_EQ(fileOf(second), "Inbox/generated/b.png");

    // Moves are refused while a backup is being made, and nothing may have changed afterwards.
    store.library()->setBackingUp(true);
    EXPECT_NE(refusal([&] { waited(projects.moveItems({first, second}, project)); }), "");
    store.library()->setBackingUp(false);
    EXPECT_EQ(fileOf(first), "Inbox/generated/a.png");
}

TEST_F(ProjectsTest, AThumbnailThatWasLeftBehindIsNotInTheWay)
{
    const QUuid project = projects.createProject(u"Rome"_s);
    const QUuid first = addAsset(u"Inbox/generated/a.png"_s);
    const QUuid second = addAsset(u"Inbox/generated/b.png"_s);
    // The place where an item's thumbnail lands when the item moves into the project.
    const auto thumbnailOf = [&](const QUuid &id) { return thumbnailPath(mediaFolder(store.tables(), project), id); };
    writeFile(thumbnailOf(first), "left");
    writeFile(thumbnailOf(second), "shown");
    // This item's record names the thumbnail at the second item's target, so that file is in use,
    // while the one at the first item's target belongs to nobody.
    Asset copy(project, MediaType::image, u"Inbox/generated/c.png"_s, {}, {});
    copy.thumbnailFilePath = thumbnailOf(second);
    insert(copy);

    const auto shown = [&](const QUuid &id) { return store.library()->workspace().read(*asset(id).thumbnailFilePath); };
    waited(projects.moveItems({first, second}, project));
    // The abandoned file gives way to the first item's own thumbnail, whereas the file in use is
    // kept and now serves the second item too.
    EXPECT_EQ(shown(first), "x");
    EXPECT_EQ(shown(second), "shown");
    // The same on the way back: undo also replaces a file left at the thumbnail's old place.
    writeFile(thumbnailPath(u"Inbox"_s, first), "left");
    waited(Undo(store).applyHistory(HistoryAction::undo));
    EXPECT_EQ(fileOf(first), "Inbox/generated/a.png");
    EXPECT_EQ(shown(first), "x");
}

TEST_F(ProjectsTest, AFileKeepsTheNameThatAnotherItemKnows)
{
    const QUuid first = addAsset();
    // Both records name the same file, Inbox/generated/a.png. Renaming one of them must leave that
    // file for the other.
    const QUuid second = addAsset();
    waited(projects.renameItem(first, u"b"_s));
    Undo undo(store);
    waited(undo.applyHistory(HistoryAction::undo));
    EXPECT_EQ(fileOf(first), "Inbox/generated/a.png");
    waited(undo.applyHistory(HistoryAction::redo));
    open(u"Other"_s);
    // Work from the first workspace may still be on the pool; it ends before that workspace is
    // opened again.
    QThreadPool::globalInstance()->waitForDone();
    open();
    EXPECT_EQ(fileOf(first), "Inbox/generated/b.png");
    // Still there after rename, undo, redo and reopening, since this record never stopped naming
    // it.
    EXPECT_EQ(fileOf(second), "Inbox/generated/a.png");
}

// Records of a stranger's workspace may name anything.
TEST_F(ProjectsTest, OnlyMediaFilesOfTheWorkspaceMove)
{
    Folder(folder.path()).write(u"thesis.odt"_s, "mine");
    // Through this link the library's own store can be named by a path that seems to lie in Inbox.
    std::filesystem::create_directory_symlink("../.pelora", path(u"Inbox/own"_s).toStdString());
    std::filesystem::create_symlink("../../thesis.odt", path(u"Inbox/thesis.png"_s).toStdString());
    // In turn: a file outside, the store itself, the store through a linked folder, a linked file
    // outside, no path at all, and a folder. The records are inserted directly, since only their
    // paths matter here.
    for (const char *file :
        {"../thesis.odt", ".pelora/library.store", "Inbox/own/library.store", "Inbox/thesis.png", "", "Inbox"}) {
        const QUuid id = insert(Asset(std::nullopt, MediaType::image, QString::fromLatin1(file), {}, {}))->id;
        EXPECT_NE(refusal([&] { waited(projects.renameItem(id, u"stolen"_s)); }), "") << file;
        const QUuid project = projects.createProject(u"Rome"_s);
        EXPECT_NE(refusal([&] { waited(projects.moveItems({id}, project)); }), "") << file;
    }
    EXPECT_EQ(Folder(folder.path()).read(u"thesis.odt"_s), "mine");
    open(u"Other"_s);
    open();
    // Opening the workspace again proves that its store was not moved away: the six records are
    // still in it.
    EXPECT_EQ(store.tables().assets.rows().size(), 6);
}

// Moves and renames items, and takes that back, until somebody ends it.
TEST(Killed, DISABLED_MovingForever)
{
    LibraryStore store;
    Projects projects(store);
    Undo undo(store);
    waited(store.openWorkspace(qEnvironmentVariable("KILLED_WORKSPACE")));
    printf("moving\n");
    // Output to a pipe is buffered, so without the flush the parent would wait in vain for this
    // line.
    fflush(stdout);
    for (int round = 0;; ++round) {
        QList<QUuid> items;
        for (const Asset *asset : store.tables().assets.rows())
            items.append(asset->id);
        std::optional<QUuid> target;
        // Even rounds move the items into a project, odd rounds take them out again, so files keep
        // travelling in both directions.
        if (round % 2 == 0)
            target = store.tables().projects.rows().first()->id;
        waited(projects.moveItems(items, target));
        waited(projects.renameItem(items.first(), QString::number(round)));
        // A round adds up to two steps, a move and a rename, so two are undone. The new project
        // then gives a kill the chance to fall while a folder is being made.
        if (round % 3 == 0) {
            waited(undo.applyHistory(HistoryAction::undo));
            waited(undo.applyHistory(HistoryAction::undo));
            projects.createProject(QString::number(round));
        }
    }
}

TEST_F(ProjectsTest, KilledAtAnyMomentEachItemHasItsFile)
{
    projects.createProject(u"Rome"_s);
    QHash<QUuid, QByteArray> contents;
    for (int item = 0; item < 20; ++item) {
        const QString file = u"Inbox/generated/%1.png"_s.arg(item);
        // The file's own path is its content, so a file that ends up with the wrong item can be
        // told apart later.
        contents[addAsset(file)] = file.toUtf8();
    }
    const QString home = store.workspacePath();
    // Leaves the workspace before the child process opens it.
    open(u"Other"_s);

    // Counts the files in the given subfolder of Inbox and of each project folder. Hidden files
    // count too, so leftovers of a broken move would show.
    const auto filesIn = [&](const QString &below) {
        QStringList found;
        for (const QString &top : QDir(home).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            found += QDir(home + u'/' + top + u'/' + below).entryList(QDir::Files | QDir::Hidden);
        return found.size();
    };
    for (int round = 0; round < 12; ++round) {
        QProcess process;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"KILLED_WORKSPACE"_s, home);
        process.setProcessEnvironment(environment);
        // Starts this very program with only the endless test selected. That test is disabled so
        // that ordinary runs skip it, which is why the first flag is needed.
        process.start(QCoreApplication::applicationFilePath(),
            {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=Killed.DISABLED_MovingForever"_s});
        // The word may arrive in pieces, so the output is collected. The loop also ends if the
        // child exits early, as no more output can come then.
        for (QByteArray said; !said.contains("moving") && process.waitForReadyRead(-1);)
            said += process.readAllStandardOutput();
        // Waits 0 to 55 milliseconds, so the kills fall at different points of the work.
        QThread::msleep(5 * round);
        process.kill();
        process.waitForFinished(-1);

        // Opening must repair whatever the kill interrupted. Afterwards each item has its own
        // content and its thumbnail, wherever it lies by then.
        open();
        for (auto item = contents.cbegin(); item != contents.cend(); ++item) {
            EXPECT_EQ(store.library()->workspace().read(asset(item.key()).localFilePath), item.value());
            EXPECT_TRUE(QFileInfo::exists(path(*asset(item.key()).thumbnailFilePath)));
        }
        for (const Project *project : store.tables().projects.rows())
            EXPECT_TRUE(QFileInfo(path(project->rootFolder + u"/thumbnails"_s)).isDir());
        // As many files as items: nothing was lost, doubled or left behind by a half-done move.
        EXPECT_EQ(filesIn(u"generated"_s), contents.size());
        EXPECT_EQ(filesIn(u"thumbnails"_s), contents.size());
        // Leaves the workspace again, for the next child.
        open(u"Other"_s);
    }
}
