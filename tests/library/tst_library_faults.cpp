/*
 * Puts a library through kills, full disks, damaged files and hostile rows, and checks that what
 * is on disk afterwards is either whole or refused with a message. Libraries that must suffer a
 * kill, a limit or a crash are opened inside a ChildProcess, and the parent then opens the same
 * folder or asks whether the child succeeded. Closing a library leaves work on the global thread
 * pool, so the tests wait for that pool before they fork, copy, damage or reopen the files. Random
 * choices have fixed seeds, so the chosen delays and bytes are the same in each run.
 */
#include "library/library_test.h"
#include "support/faults.h"
#include "workspace/purge_journal.h"
#include "workspace/schema_migration.h"

#include <QDirIterator>
#include <QRandomGenerator>
#include <QStorageInfo>

#include <sys/mman.h>
#include <sys/resource.h>

#include <atomic>
#include <filesystem>
#include <thread>

namespace {

// A library that only child processes open while they run: SQLite must not go through a fork.
class LibraryFaults : public testing::Test {
protected:
    // This body runs before the members are destroyed, so background work has finished with the
    // folder when QTemporaryDir deletes it.
    ~LibraryFaults() override { QThreadPool::globalInstance()->waitForDone(); }

    QString path() const { return folder.path(); }
    QString database() const { return path() + u'/' + libraryFile; }

    QTemporaryDir folder;
};

// Lists media relative to the library folder, in the form localFilePath has, so the result can be
// compared with the rows directly. Hidden files count too, so a leftover under a dotted name would
// show up.
QStringList mediaIn(const QString &path)
{
    QStringList files;
    QDirIterator all(path + u"/Inbox"_s, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    // Cuts off the folder and its slash: "/tmp/x/Inbox/a.png" becomes "Inbox/a.png".
    while (all.hasNext())
        files.append(all.next().mid(path.size() + 1));
    files.sort();
    return files;
}

// Gives the asset a fresh unique path and has moveFiles carry out the move and the row's edit
// together. The edit has a name, so it becomes a step that undo can take back. A failed ASSERT
// here leaves just this helper, not the calling test.
void rename(Library &library, const Asset *asset)
{
    const QString path = u"Inbox/generated/"_s + uuidText(QUuid::createUuid());
    const auto save = [&] { library.edit(u"Rename Item"_s, [&](Edit &edit) { edit.set(asset, &Asset::localFilePath, path); }); };
    // The old path is read here, before save can change the row.
    const QList<FileMove> moves{{asset->localFilePath, path}};
    ASSERT_TRUE(waited(library.moveFiles([&] { return [&] { return moves; }; }, save)));
}

} // namespace

TEST_F(LibraryFaults, AKillAtAnyMomentLosesNothing)
{
    {
        const auto library = openLibrary(path());
        library->edit([&](Edit &edit) {
            for (const char *name : {"a", "b", "c"}) {
                const Asset *asset = edit.insert(newAsset(QString::fromLatin1(name)));
                library->workspace().write(asset->localFilePath, name);
            }
        });
    }

    // Number of the last edit that was finished, seen by both processes.
    void *shared = mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    // The mapping is shared and anonymous, so it survives the fork as the same memory in both
    // processes. The count has to live there, because an ordinary variable would be copied and the
    // parent would not see the child's progress.
    auto &finished = *new (shared) std::atomic<int>(0);
    QRandomGenerator random(1);
    for (int round = 0; round < 15; ++round) {
        QThreadPool::globalInstance()->waitForDone(); // or the child would wait for ever for the last library to close
        // Remembered before the child starts, so that the wait below can tell an edit of this
        // round from those of earlier rounds.
        const int before = finished;
        ChildProcess child([&] {
            // Rounds 0, 3, 6, 9 and 12 do this inside the child, so the parent and the other
            // rounds are unaffected.
            if (round % 3 == 0)
                refuseHardLinks();
            const auto library = openLibrary(path());
            const auto &assets = library->tables().assets.rows();
            // Numbering goes on where the last round stopped. If a child committed edit 8 and was
            // killed before storing it, finished is still 7 and the next child makes edit 8 again.
            for (int number = finished + 1;; ++number) {
                rename(*library, assets[number % 3]);
                // Edits 4, 8, 12 and so on take back the rename just made, so kills can also hit
                // an undo. The notes edit below has no name and so is not what undo finds.
                if (number % 4 == 0)
                    waited(library->history().apply(library, HistoryAction::undo));
                // All rows get the same number in one edit, so rows that differ after a kill would
                // reveal an edit saved in part.
                library->edit([&](Edit &edit) {
                    for (const Asset *asset : assets)
                        edit.set(asset, &Asset::notes, QString::number(number));
                });
                // Stored after the edit has returned, so the parent can demand at least this
                // number from the disk.
                finished = number;
            }
        });
        // A busy disk may need longer than any of these moments, so some are counted from an edit.
        while (round % 5 == 4 && finished == before)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // Waits 0 to 149 milliseconds, so the kill may come while opening, renaming, undoing or
        // saving.
        std::this_thread::sleep_for(std::chrono::milliseconds(random.bounded(150)));
        child.kill();

        const auto library = openLibrary(path());
        QStringList named;
        for (const Asset *asset : library->tables().assets.rows()) {
            named.append(asset->localFilePath);
            EXPECT_EQ(asset->notes, library->tables().assets.rows().first()->notes) << "half an edit";
            // The notes may be ahead of finished, since the kill can fall between the commit and
            // the store. Notes that were never set count as 0, which fits a child killed before
            // its first edit.
            EXPECT_GE(asset->notes.value_or(QString()).toInt(), finished.load());
            // Each file was filled with its asset's name, so its content shows that row and file
            // still belong together after all the renames.
            EXPECT_EQ(library->workspace().read(asset->localFilePath), asset->originalFilename.toUtf8());
        }
        named.sort();
        EXPECT_EQ(named.size(), 3);
        // Equal lists mean that no row lacks its file and no stray copy was left by an interrupted
        // move. Later rounds build on this state, so the test stops here if it fails.
        ASSERT_EQ(mediaIn(path()), named);
    }
    // Without a single finished edit the checks above would have proved next to nothing.
    EXPECT_GT(finished, 0);
    munmap(shared, sizeof(std::atomic<int>));
}

TEST_F(LibraryFaults, AFullDiskRefusesEditsAndHarmsNothing)
{
    EXPECT_TRUE(ChildProcess([&] {
        limitDisk(path(), 3 << 20);
        auto library = openLibrary(path());
        const Asset *asset = library->edit([](Edit &edit) { return edit.insert(newAsset(u"a.png"_s)); });
        QFile filler(path() + u"/filler"_s);
        ASSERT_TRUE(filler.open(QFile::WriteOnly | QFile::Unbuffered));
        // Unbuffered writes report a full disk at once, as a short count that ends the loop.
        while (filler.write(QByteArray(4096, 'x')) == 4096) { }

        std::string before;
        QString refusal;
        bool takenBack = false;
        // The first edits may still fit into room the library already has, so the loop goes on
        // until one is refused. The letter changes with i, from a to z and round again, so each
        // pass really changes the notes.
        for (int i = 0; i < 1000 && refusal.isEmpty(); ++i) {
            // Taken anew in each pass, so it ends up as the state just before the refused edit.
            before = contentsOf(*library);
            refusal = failureOf([&] {
                library->edit([&](Edit &edit) {
                    edit.set(asset, &Asset::notes, QString(20'000, QChar(u'a' + i % 26)));
                    edit.insert(newAsset(QString::number(i)));
                    edit.onRollback([&] { takenBack = true; });
                });
            });
        }
        EXPECT_FALSE(refusal.isEmpty());
        EXPECT_TRUE(takenBack);
        EXPECT_EQ(contentsOf(*library), before);

        filler.remove();
        const rlimit unlimited{RLIM_INFINITY, RLIM_INFINITY};
        // Lifts any cap on file size in this process, so that the next edit can succeed once the
        // filler is gone.
        setrlimit(RLIMIT_FSIZE, &unlimited);
        library->edit([&](Edit &edit) { edit.set(asset, &Asset::notes, u"room again"_s); });
        before = contentsOf(*library);
        // The old library must go first: the assignment alone would open the new one while the old
        // was still open.
        library.reset();
        library = openLibrary(path());
        EXPECT_EQ(contentsOf(*library), before);
    }).succeeded());
}

TEST_F(LibraryFaults, AFullDiskCanBeOpenedAndPurged)
{
    const QTemporaryDir roomy;
    QStringList files;
    openLibrary(roomy.path())->edit([&](Edit &edit) {
        for (int i = 0; i < 500; ++i)
            files.append(edit.insert(newAsset(QString::number(i)))->localFilePath);
    });
    // The temporary library is closed by now, but its files may be copied only when the work
    // behind it is done.
    QThreadPool::globalInstance()->waitForDone();
    // Just the first of the 500 assets gets a file, so the purge must also cope with 499 paths
    // where nothing exists.
    Folder(roomy.path()).write(files.first(), "trashed");

    EXPECT_TRUE(ChildProcess([&] {
        limitDisk(path(), 16 << 20);
        if (QStorageInfo(path()).bytesTotal() > 16 << 20)
            return; // mounting isn't allowed here
        std::filesystem::copy(roomy.path().toStdString(), path().toStdString(), std::filesystem::copy_options::recursive);
        QFile filler(path() + u"/filler"_s);
        ASSERT_TRUE(filler.open(QFile::WriteOnly | QFile::Unbuffered));
        // Called again after opening, to use up any room that opening the library gave back.
        const auto fill = [&] {
            while (filler.write(QByteArray(4096, 'x')) == 4096) { }
        };
        fill();
        const auto library = openLibrary(path());
        fill();
        const PurgeJournal journal(library->workspace());
        // The paths are staged while the rows still exist. Once the rows are gone, the retry below
        // has the journal to tell it what to delete.
        journal.stagePurge(files);
        library->edit([&](Edit &edit) {
            for (const Asset *asset : Rows<Asset>(library->tables().assets.rows()))
                edit.remove(asset);
        });
        journal.retryPendingPurge([](const QString &) { return false; });
        EXPECT_EQ(mediaIn(path()), QStringList());
    }).succeeded());
}

// Where blocks are as small as on this disk, SQLite may use memory that the disk has no room for, which ends the program.
TEST_F(LibraryFaults, ANearlyFullDiskGetsAWholeLibraryOrNone)
{
    if (!UnpluggableDisk::isAllowed())
        GTEST_SKIP() << "no disk can be had here";
    const QTemporaryDir contents;
    EXPECT_TRUE(ChildProcess([&] {
        const UnpluggableDisk disk(contents.filePath(u"disk"_s), path());
        QFile filler(path() + u"/filler"_s);
        ASSERT_TRUE(filler.open(QFile::WriteOnly | QFile::Unbuffered));
        while (filler.write(QByteArray(1024, 'x')) == 1024) { }
        const qint64 all = filler.size();
        // Tries 40 amounts of room, from 0 to 1,950,000 bytes, so that the disk fills up at
        // different points of creating a library.
        for (qint64 room = 0; room < 2'000'000; room += 50'000) {
            const QString workspace = path() + u'/' + QString::number(room);
            ASSERT_TRUE(filler.resize(all - room));
            const QString refusal = failureOf([&] { openLibrary(workspace); });
            QThreadPool::globalInstance()->waitForDone();
            EXPECT_TRUE(refusal.isEmpty() || refusal == u"The disk is full. Free some space and try again."_s);
            // With 10 MiB free the same folder must open, so a refused attempt may not leave
            // anything that blocks the next one.
            ASSERT_TRUE(filler.resize(all - (10 << 20)));
            EXPECT_EQ(failureOf([&] { openLibrary(workspace); }), QString()) << room;
            QThreadPool::globalInstance()->waitForDone();
            QDir(workspace).removeRecursively();
            // Fills the disk again from the filler's new end, so the next pass starts from a full
            // disk.
            filler.seek(filler.size());
            while (filler.write(QByteArray(1024, 'x')) == 1024) { }
        }
    }).succeeded());
}

// Whatever stands in the tables of a library from elsewhere, it opens, and touches nothing outside its folder.
TEST_F(LibraryFaults, AStrangersRowsAreOnlyData)
{
    openLibrary(path());
    QThreadPool::globalInstance()->waitForDone();
    // A sibling whose name starts with the library's own path, so comparing the beginning of the
    // text would wrongly take it for inside.
    const Folder outside(path() + u"-outside"_s, true);
    outside.write(u"letter"_s, "mine");
    {
        Database library(database(), Database::Open::ToWrite);
        // The ids have 0, 1, 17 and 16 bytes, where a UUID has 16, and the type is not valid
        // UTF-8.
        library.run("INSERT INTO AssetRelationship (id, parentAssetID, childAssetID, relationshipType) VALUES "
                    "(x'', x'', x'01', ''), (zeroblob(17), zeroblob(17), zeroblob(16), CAST(x'ff00fe' AS TEXT))");
        library.run(
            "INSERT INTO GenerationJob (id, requestData, createdAt, status, detail, comparisonID, comparisonOrder, hasMarks) "
            "VALUES (x'01', x'ff', 9e999, 'generating', '', 'no id', 'no number', x'00')");
        // From the library folder, "../" and this name lead to the letter. The moves below would
        // carry it off, overwrite it, or start from an empty path.
        const QByteArray letter = QFileInfo(outside.path()).fileName().toUtf8() + "/letter";
        library.run("INSERT INTO FileMove (source, target) VALUES ('../" + letter + "', 'Inbox/stolen'), ('Inbox/none', '../"
            + letter + "'), ('', '.pelora')");
        // 33 bytes hold two ids of 16 and one byte over, hence the two assetIDs expected below.
        library.run("INSERT INTO ContactSheet (id, title, createdAt, updatedAt, assetIDs, excludedAssetIDs) "
                    "VALUES (zeroblob(16), '', 0, 0, zeroblob(33), x'')");
    }
    const auto library = openLibrary(path());
    EXPECT_EQ(library->tables().relationships.rows().size(), 2);
    EXPECT_EQ(library->tables().contactSheets.rows().first()->assetIDs.size(), 2);
    EXPECT_FALSE(library->tables().jobs.rows().first()->hasMarks);
    // Rows with such ids must also be removable, not just readable.
    library->edit([&](Edit &edit) {
        for (const AssetRelationship *link : library->tables().relationships.rows())
            edit.remove(link);
    });
    EXPECT_EQ(outside.read(u"letter"_s), "mine");
    EXPECT_EQ(mediaIn(path()), QStringList());
    // This folder lies beside the temporary one, which therefore doesn't delete it.
    outside.removeAll(u"letter"_s);
    QDir().rmdir(outside.path());
}

TEST_F(LibraryFaults, ADamagedLibraryOpensOrIsRefused)
{
    {
        const auto library = openLibrary(path());
        library->edit([](Edit &edit) {
            for (int i = 0; i < 300; ++i) {
                const Asset *asset = edit.insert(newAsset(QString::number(i)));
                edit.insert(newGeneration(asset->id, QUuid::createUuid(), uR"({"x":"%1"})"_s.arg(QString(3000, u'y'))));
            }
        });
    }
    QThreadPool::globalInstance()->waitForDone();
    QFile file(database());
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    const QByteArray whole = file.readAll();
    // Each seed starts again from the whole file, so damage doesn't add up and a failing seed can
    // be repeated alone.
    for (quint32 seed = 0; seed < 30; ++seed) {
        QRandomGenerator random(seed);
        QByteArray damaged = whole;
        for (int i = 0; i < 40; ++i)
            damaged[random.bounded(int(damaged.size()))] = char(random.bounded(256));
        file.seek(0);
        file.write(damaged);
        file.flush();
        // Opening and reading may work or throw a PeloraError with a message. Another kind of
        // exception fails the test.
        try {
            contentsOf(*openLibrary(path()));
        } catch (const PeloraError &error) {
            EXPECT_FALSE(error.message().isEmpty());
        }
        QThreadPool::globalInstance()->waitForDone();
    }
}

// Whichever page is lost, also one that loading never reads.
TEST_F(LibraryFaults, ALibraryWithALostPageIsRefusedAndNotWrittenTo)
{
    // Its program crashes, so the last edit waits in the log.
    ASSERT_TRUE(ChildProcess([&] {
        auto library = openLibrary(path());
        library->edit([](Edit &edit) {
            for (int i = 0; i < 40; ++i)
                edit.insert(newGeneration(edit.insert(newAsset(QString::number(i)))->id, {}, QString(5000, u' ')));
        });
        // Closing and reopening separates the forty assets from the project, which is the edit
        // meant to stay in the log.
        library.reset();
        library = openLibrary(path());
        library->edit([](Edit &edit) { edit.insert(Project(u"Rome"_s, u"Rome"_s)); });
        // Ends the process without running destructors, so the library isn't closed and its log
        // stays behind.
        _exit(0);
    }).succeeded());
    const Folder workspace(path());
    const QString log = libraryFile + u"-wal"_s;
    const QByteArray whole = workspace.read(libraryFile);
    const QByteArray logged = workspace.read(log);
    ASSERT_FALSE(logged.isEmpty());

    constexpr int page = 4096;
    int refused = 0;
    // Overwrites every third page, one per pass, in a copy of the whole file.
    for (qsizetype at = 0; at < whole.size(); at += 3 * page) {
        const QByteArray damaged = QByteArray(whole).replace(at, page, QByteArray(page, '\x5a'));
        // Both files are put back each time, because a pass that opened the library may have
        // changed them.
        workspace.write(libraryFile, damaged);
        workspace.write(log, logged);
        qsizetype items = 0;
        const QString refusal = failureOf([&] { items = openLibrary(path())->tables().assets.rows().size(); });
        QThreadPool::globalInstance()->waitForDone();
        if (refusal.isEmpty()) { // the log holds a newer copy of this page
            EXPECT_EQ(items, 40);
            EXPECT_EQ(Database(database(), Database::Open::ToWrite).faults(), QString()) << at / page;
            continue;
        }
        ++refused;
        EXPECT_EQ(refusal.toStdString(),
            "This workspace’s library is damaged. Your media files are untouched. Open a backup of this workspace instead.");
        // A refusal must leave both files byte for byte as they were, or a later rescue would have
        // less to work with.
        EXPECT_TRUE(workspace.read(libraryFile) == damaged && workspace.read(log) == logged) << at / page;
    }
    // Makes sure that refusals were really tested and the log didn't cover for nearly all pages.
    EXPECT_GT(refused, 10);
}
