#include "intake/new_media.h"
#include "store/curation.h"
#include "store/lookups.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "store/undo.h"
#include "support/media_files.h"
#include "workspace/schema_migration.h"

#include <QDirIterator>
#include <QRandomGenerator>

using NewMediaTest = StoreTest;

TEST_F(NewMediaTest, KeptResultsBecomeItemsInOneEditAndStay)
{
    const Folder &workspace = store.library()->workspace();
    const QString kept = makePicture(folder.filePath(u"result.png"_s), {.size = {30, 20}});
    const QUuid project = Projects(store).createProject(u"Rome"_s);
    const GenerationJob *job = addJob(u"generating"_s);
    const auto add = [&](const MoreRows &more) {
        QList<NewMedia> media;
        for (int output = 0; output < 2; ++output)
            media.append(generatedMedia(WorkFile::withContentsOf(workspace, kept, u"png"_s), u"A fox"_s));
        return addMedia(store.library(), media, project, more);
    };
    EXPECT_EQ(failureOf(add([](Edit &, const Rows<Asset> &) { throw PeloraError(u"No"_s); })), u"No"_s);
    EXPECT_TRUE(store.tables().assets.rows().isEmpty());

    int notices = 0;
    QObject::connect(&store, &LibraryStore::changed, [&] { ++notices; });
    const QList<QUuid> ids = waited(add([&](Edit &edit, const Rows<Asset> &made) {
        EXPECT_EQ(made.size(), 2);
        edit.set(job, &GenerationJob::status, u"completed"_s);
    }));
    EXPECT_EQ(notices, 1);
    EXPECT_EQ(store.activeJobs(), 0);
    const Asset &second = asset(ids.at(1));
    const QString home = mediaFolder(store.tables(), project);
    EXPECT_EQ(second.localFilePath, home + u"/generated/A-fox-002.png"_s);
    EXPECT_EQ(second.originalFilename, u"A-fox-002.png"_s);
    EXPECT_EQ(second.projectID, project);
    EXPECT_EQ(second.width, 30);
    EXPECT_EQ(second.checksum, sha256(kept));
    EXPECT_EQ(sha256(path(second.localFilePath)), second.checksum);
    EXPECT_EQ(second.thumbnailFilePath, thumbnailPath(home, second.id));
    EXPECT_EQ(workspace.names(home + u"/thumbnails"_s).size(), 2);
    EXPECT_TRUE(soon([&] { return workspace.names(workFolder).isEmpty(); }));
}

// A name that seems to be taken has the folder listed anew. The files that come with it don't stand there yet.
TEST_F(NewMediaTest, NamesOfFilesThatComeTogetherAreKnownToLaterOnes)
{
    const auto add = [&](const QStringList &stems) {
        QList<NewMedia> media;
        for (const QString &stem : stems) {
            const WorkFile file(store.library()->workspace(), u"png"_s);
            writeFile(file.name());
            media.append({Asset(std::nullopt, MediaType::image, {}, {}, {}), u"generated"_s, stem, u"png"_s, file, {}});
        }
        return asset(waited(addMedia(store.library(), media, std::nullopt)).last()).localFilePath;
    };
    store.library()->workspace().remove(add({u"dog"_s}));
    add({u"Cat"_s, u"dog"_s});
    EXPECT_EQ(add({u"cat"_s}), u"Inbox/generated/cat-002.png"_s);
}

TEST_F(NewMediaTest, WorkThatEndsMayBeAnsweredWithAnEdit)
{
    const GenerationJob *first = addJob(u"generating"_s);
    const GenerationJob *second = addJob(u"queued"_s);
    const auto setStatus = [&](const GenerationJob *job, const char *status) {
        store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, QString::fromLatin1(status)); });
    };
    QObject::connect(&store, &LibraryStore::workChanged, [&] { setStatus(second, "generating"); });
    setStatus(first, "completed");
    EXPECT_EQ(second->status, u"generating"_s);
}

// Keys that are held, and clicks that wait for nothing. It is worth most under the sanitizers.
TEST_F(NewMediaTest, OperationsThatNobodyWaitsForLeaveEachItemWithItsFile)
{
    Projects projects(store);
    Curation curation(store);
    Undo undo(store);
    const QList<std::optional<QUuid>> places{std::nullopt, projects.createProject(u"Rome"_s)};
    const QList<QUuid> items = addAssets(4);
    const auto addOne = [&](int number) {
        const WorkFile file(store.library()->workspace(), u"png"_s);
        const Asset made(std::nullopt, MediaType::image, {}, QString::number(number), {});
        writeFile(file.name(), "Inbox/generated/" + QByteArray::number(number));
        addMedia(store.library(), {{made, u"generated"_s, u"0"_s, u"png"_s, file, {}}}, places[number % 2]);
    };

    // Most of them are quick: each that moves a file waits for the disk.
    QRandomGenerator random(1);
    for (int number = 0; number < 2000; ++number) {
        const QUuid item = items[random.bounded(4)];
        const int choice = random.bounded(100);
        if (choice == 0)
            addOne(number);
        else if (choice == 1)
            projects.moveItems({item, items[0]}, places[random.bounded(2)]);
        else if (choice == 2)
            projects.renameItem(item, QString::number(random.bounded(6)));
        else if (choice < 30)
            curation.toggleFavorite(item);
        else if (choice < 80)
            undo.applyHistory(choice < 60 ? HistoryAction::redo : HistoryAction::undo);
        else if (choice < 85)
            store.library()->filesAtRest();
        else
            QCoreApplication::processEvents();
    }
    waited(store.library()->filesAtRest());
    ASSERT_TRUE(soon([&] { return !store.isBusy(); }));

    QSet<QString> named;
    for (const Asset *asset : store.tables().assets.rows()) {
        EXPECT_EQ(store.library()->workspace().read(asset->localFilePath), "Inbox/generated/" + asset->originalFilename.toUtf8());
        named.insert(path(asset->localFilePath));
        if (asset->thumbnailFilePath)
            named.insert(path(*asset->thumbnailFilePath));
    }
    QSet<QString> found;
    for (QDirIterator all(store.workspacePath(), QDir::Files, QDirIterator::Subdirectories); all.hasNext();)
        found.insert(all.next());
    EXPECT_TRUE(found == named);
    EXPECT_EQ(Database(path(libraryFile), Database::Open::ToRead).integer("SELECT count(*) FROM FileMove"), 0);
}
