/*
 * Checks that pasting items makes complete, independent copies or none at all. The first tests run
 * ItemCopies inside this process and compare rows, files and messages, also while originals move
 * or the copier is destroyed. The last ones run this same program again as a child, which is
 * killed at varying moments or given a small disk. Their common measure is that the files on disk
 * are exactly those that the rows name.
 */
#include "intake/files_test.h"
#include "intake/item_copies.h"
#include "model/generation_cost.h"
#include "store/lookups.h"
#include "store/month_spend.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "store/undo.h"
#include "support/faults.h"

#include <unistd.h>

namespace {

class ItemCopiesTest : public StoreTest {
protected:
    bool holdsItsFilesOnly() const
    {
        // Polls, because files may still be moved or removed in the background after the rows have
        // settled.
        return soon([&] { return filesOnDisk(store.workspacePath()) == filesInRows(store.tables()); });
    }
    QStringList batches() const { return QDir(path(u"Inbox/imported"_s)).entryList({u"Copy-*"_s}); }

    ItemCopies copies{store};
};

// What a copy shares with its original.
QJsonObject shared(const Asset &asset)
{
    QJsonObject fields = toJson(asset).toObject();
    // These four fields must differ or may differ in a copy; whatever else toJson writes has to be
    // equal.
    for (const char *own : {"id", "projectID", "localFilePath", "thumbnailFilePath"})
        fields.remove(QLatin1String(own));
    return fields;
}

} // namespace

TEST_F(ItemCopiesTest, AreWholeAndCostNothing)
{
    const QUuid parent = addAsset(u"Inbox/generated/parent.png"_s);
    const QUuid source = addAsset(u"Inbox/generated/A fox.final.PNG"_s);
    GenerationRequest request;
    request.prompt = u"A fox"_s;
    request.referenceIDs = {parent};
    request.creditRequestID = QUuid::createUuid();
    request.comparisonID = QUuid::createUuid();
    GenerationJob ended(std::nullopt, request);
    ended.status = u"completed"_s;
    const GenerationJob &job = *insert(ended);
    Generation made(source, job, request, nullptr, 5, 7);
    made.recordCost({.perImageUSD = 0.3, .credits = 30});
    // An empty recipe here forces the copy to get its recipe from the job, which the check of
    // recipeData below relies on.
    made.recipeData = std::optional<QByteArray>(); // its job still knows it
    const Generation &generation = *insert(made);
    // A second, imported generation shows that a copy takes over the whole history of an item and
    // not just its latest entry.
    insert(Generation(source, ImportedProvenance{.tool = u"Paint"_s, .prompt = u"Older"_s}, Date::now()));
    insert(ReferenceAsset(generation.id, parent, 2));
    insert(AssetRelationship(parent, source, RelationshipType::editedFrom));
    // Each field gets a value that a newly made asset would hardly have, so that one forgotten in
    // copying shows up when the shared fields are compared.
    store.library()->edit([&](Edit &edit) {
        edit.set(&asset(source), &Asset::createdAt, Date::now() + -86'400.);
        edit.set(&asset(source), &Asset::rating, 4);
        edit.set(&asset(source), &Asset::notes, u"Mine"_s);
        edit.set(&asset(source), &Asset::statusRaw, u"final"_s);
        edit.set(&asset(source), &Asset::checksum, u"abc"_s);
    });
    MonthSpend spend(store);
    // Taken before the paste: the copied generation repeats the cost of 0.3, but the month's total
    // must stay as it was.
    const double spent = spend.usd();
    const QUuid project = Projects(store).createProject(u"Rome"_s);

    const SavedAnalysis review{{5}, {.verdict = u"A fine fox"_s}};
    store.analyses().keep(review, source);

    // The result follows the order of the request, so ids[0] is the copy of source and ids[1] that
    // of parent.
    const QList<QUuid> ids = waited(copies.copyItems({source, parent}, project));
    ASSERT_EQ(ids.size(), 2);
    const Tables &tables = store.tables();
    const Asset &copy = asset(ids[0]);
    EXPECT_EQ(shared(copy), shared(asset(source)));
    EXPECT_EQ(copy.projectID, project);
    // The first three parts of the path are the project's folder, "imported" and the folder of
    // this paste.
    const QString folder = copy.localFilePath.section(u'/', 0, 2);
    EXPECT_TRUE(folder.startsWith(mediaFolder(tables, project) + u"/imported/Copy-"_s)) << folder.toStdString();
    // Within the folder of a paste, each original's id names a subfolder, so that items with equal
    // filenames don't collide.
    EXPECT_EQ(copy.localFilePath, folder + u'/' + uuidText(source) + u"/A fox.final.PNG"_s);
    EXPECT_EQ(copy.thumbnailFilePath, thumbnailPath(folder, copy.id));
    // The test files contain their own original path, which tells whose bytes a copy holds.
    EXPECT_EQ(store.library()->workspace().read(copy.localFilePath), "Inbox/generated/A fox.final.PNG");

    const Rows<Generation> generations = tables.generationIndex.of(copy.id);
    ASSERT_EQ(generations.size(), 2);
    const Generation &again = *generations[0];
    EXPECT_EQ(again.prompt, request.prompt);
    EXPECT_EQ(again.seed, 7);
    EXPECT_EQ(again.estimatedCost, 0.3);
    EXPECT_EQ(again.copiedFromAssetID, source);
    EXPECT_EQ(store.library()->read(&again, &Generation::parametersJSON),
        store.library()->read(&generation, &Generation::parametersJSON));
    EXPECT_EQ(GenerationRequest::fromRecipe(store.library()->read(&again, &Generation::recipeData)), request.recipe());
    EXPECT_EQ(generations[1]->prompt, u"Older"_s);
    EXPECT_EQ(store.library()->read(generations[1], &Generation::recipeData), std::nullopt);
    // The reference still names the original parent, although parent was copied in the same paste.
    ASSERT_EQ(references(tables, again).size(), 1);
    EXPECT_EQ(references(tables, again)[0]->assetID, parent);
    std::string lineage;
    for (const AssetRelationship *link : tables.parentEdges.of(copy.id))
        lineage += link->relationshipType.toStdString() + (link->parentAssetID == parent ? " parent " : " source ");
    // The copy inherits the edge to its parent and gains one to the item it was copied from.
    EXPECT_EQ(lineage, "editedFrom parent copiedFrom source ");

    EXPECT_EQ(store.analyses().entries, (QMap<QUuid, SavedAnalysis>{{source, review}, {copy.id, review}}));
    EXPECT_EQ(spend.usd(), spent);
    // The job keeps its one output; a copy doesn't count as something the job made.
    EXPECT_EQ(outputs(tables, job), Rows<Asset>{&asset(source)});
    EXPECT_FALSE(store.importing());
    EXPECT_TRUE(holdsItsFilesOnly());

    EXPECT_EQ(undoSteps().last(), u"Paste Items"_s);
    // One step takes back the whole paste by setting deletedAt on both copies. Their rows remain,
    // so the reference to copy can still be read.
    waited(Undo(store).applyHistory(HistoryAction::undo));
    EXPECT_TRUE(copy.deletedAt && asset(ids[1]).deletedAt);
    EXPECT_FALSE(asset(source).deletedAt);
}

TEST_F(ItemCopiesTest, SayWhyTheyCannotBeMade)
{
    const QUuid id = addAsset();
    const QUuid trashed = addAsset(u"Inbox/generated/b.png"_s);
    store.library()->edit([&](Edit &edit) { edit.set(&asset(trashed), &Asset::deletedAt, Date::now()); });
    const auto refused = [&](const QList<QUuid> &ids, std::optional<QUuid> project = {}) {
        return failureOf(copies.copyItems(ids, project)).toStdString();
    };
    EXPECT_EQ(refused({id}, QUuid::createUuid()), "Destination project unavailable.");
    // Nothing chosen, one item of two in Trash, and an id without a row: a single unusable item
    // refuses the whole request.
    for (const QList<QUuid> &ids : {QList<QUuid>(), {id, trashed}, {QUuid::createUuid()}})
        EXPECT_EQ(refused(ids), "Choose items outside Trash to copy.");
    for (const auto work : {LibraryStore::Work::Import, LibraryStore::Work::Export}) {
        // The returned object has to be held, since the work counts as running for as long as it
        // lives.
        const auto running = store.begin(work);
        EXPECT_EQ(refused({id}), "Wait for the current import or export to finish.");
    }
    store.library()->setBackingUp(true);
    EXPECT_EQ(refused({id}), refusal([&] { store.library()->requireNoBackup(); }));
    store.library()->setBackingUp(false);
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
}

TEST_F(ItemCopiesTest, OneMissingFileLeavesNothingBehind)
{
    const QList<QUuid> ids = addAssets(50);
    // The 41st of 50 files is missing, so a copier that goes through them in order has work to
    // clean up when it fails.
    QFile::remove(path(asset(ids[40]).localFilePath));
    EXPECT_NE(failureOf(copies.copyItems(ids, std::nullopt)), QString());
    EXPECT_EQ(store.tables().assets.rows().size(), 50);
    EXPECT_FALSE(store.importing());
    EXPECT_EQ(store.importDetail(), QString());
    // The failure can be reported before the cleaning is done, hence the wait for both the work
    // folder and the batch folders to empty.
    EXPECT_TRUE(soon([&] { return store.library()->workspace().names(workFolder).isEmpty() && batches().isEmpty(); }));

    // A thumbnail can be drawn again.
    QFile::remove(path(*asset(ids[0]).thumbnailFilePath));
    const QList<QUuid> made = waited(copies.copyItems({ids[0]}, std::nullopt));
    EXPECT_EQ(asset(made.first()).thumbnailFilePath, std::nullopt);
}

TEST_F(ItemCopiesTest, FollowOriginalsThatMoveMeanwhile)
{
    const QList<QUuid> ids = addAssets(60);
    Projects projects(store);
    const QUuid project = projects.createProject(u"Rome"_s);
    // The task is kept and not awaited yet, so that the move below happens while the copies are
    // being made.
    QCoro::Task<QList<QUuid>> copying = copies.copyItems(ids, std::nullopt);
    projects.moveItems(ids, project);
    const QList<QUuid> made = waited(std::move(copying));
    for (qsizetype i = 0; i < ids.size(); ++i)
        EXPECT_EQ(
            store.library()->workspace().read(asset(made[i]).localFilePath), "Inbox/generated/" + QByteArray::number(i) + ".png");
    // The moves of the originals must have ended too before disk and rows can be compared.
    waited(store.library()->filesAtRest());
    EXPECT_TRUE(holdsItsFilesOnly());
}

TEST_F(ItemCopiesTest, EndWithTheApplication)
{
    const QList<QUuid> ids = addAssets(60);
    // Held in an optional so that the test can destroy it in the middle of its work.
    std::optional<ItemCopies> quitting(std::in_place, store);
    quitting->copyItems(ids, std::nullopt);
    // Without this wait the copier might be gone before it had written a file, and there would be
    // nothing to clean up.
    ASSERT_TRUE(soon([&] { return !QDir(path(workFolder)).isEmpty(); }));
    quitting.reset();
    EXPECT_TRUE(soon([&] { return !store.importing(); }));
    EXPECT_TRUE(holdsItsFilesOnly());
    EXPECT_EQ(store.tables().assets.rows().size(), 60);
}

static void fillWorkspace(const QString &workspace, int count, qint64 size)
{
    // The library is released on return, so that a child process can open the workspace
    // afterwards.
    const std::shared_ptr<Library> library = Library::open(workspace);
    library->edit([&](Edit &edit) {
        for (int i = 0; i < count; ++i) {
            const Asset asset(std::nullopt, MediaType::image, u"Inbox/generated/%1.png"_s.arg(i), {}, {});
            library->workspace().write(asset.localFilePath, QByteArray(size, 'x'));
            edit.insert(asset);
        }
    });
}

// The work of the processes that the tests below end, or keep short of space.
TEST(CopyProcess, DISABLED_Copies)
{
    // One body serves both parents: with COPY_SMALL_DISK set the paste must fail and leave 10
    // rows, otherwise it must succeed and double them.
    const bool diskIsSmall = qEnvironmentVariableIsSet("COPY_SMALL_DISK");
    // Ten files of 1 MiB are written here, in the child, because its parent sets the limit of 24
    // MiB just before this program starts.
    if (diskIsSmall)
        fillWorkspace(qEnvironmentVariable("COPY_WORKSPACE"), 10, 1 << 20);
    LibraryStore store;
    ItemCopies copies(store);
    waited(store.openWorkspace(qEnvironmentVariable("COPY_WORKSPACE")));
    QList<QUuid> ids;
    for (const Asset *asset : store.tables().assets.rows())
        ids.append(asset->id);
    const QString failure = failureOf(copies.copyItems(ids, std::nullopt));
    EXPECT_EQ(!failure.isEmpty(), diskIsSmall) << failure.toStdString();
    EXPECT_EQ(store.tables().assets.rows().size(), diskIsSmall ? 10 : 2 * ids.size());
    EXPECT_TRUE(soon([&] { return filesOnDisk(store.workspacePath()) == filesInRows(store.tables()); }));
}

static void becomeCopying(const QString &workspace)
{
    qputenv("COPY_WORKSPACE", workspace.toLocal8Bit());
    const QByteArray program = QFile::encodeName(QCoreApplication::applicationFilePath());
    // On success execl doesn't return: this program replaces the process and keeps the environment
    // set above. The flag is needed because the test is disabled in ordinary runs.
    execl(program.constData(), program.constData(), "--gtest_also_run_disabled_tests",
        "--gtest_filter=CopyProcess.DISABLED_Copies", nullptr);
}

TEST(Killed, APasteLeavesAllCopiesOrNone)
{
    constexpr int count = 40;
    const WorkspaceFolder folder;
    const QString workspace = folder.filePath(u"Pelora"_s);
    fillWorkspace(workspace, count, 50'000);
    // A fork carries over just the calling thread, so the pool has to be idle before the first
    // child is made.
    QThreadPool::globalInstance()->waitForDone();

    const QDir imported(workspace + u"/Inbox/imported"_s);
    for (int round = 0; round < 8; ++round) {
        const auto before = imported.entryList(QDir::Dirs | QDir::NoDotAndDotDot).size();
        ChildProcess process([&] { becomeCopying(workspace); });
        // Its files get their names right before the library knows them.
        while (imported.entryList(QDir::Dirs | QDir::NoDotAndDotDot).size() == before)
            QThread::yieldCurrentThread();
        // The delay doubles from 1 ms in the first round to 128 ms in the eighth, to hit different
        // points between naming the files and saving the rows.
        QThread::usleep(1000 << round);
        process.kill();

        std::shared_ptr<Library> library = Library::open(workspace);
        // Compared at once and without polling: opening the library must already have removed what
        // the killed process left.
        ASSERT_EQ(filesOnDisk(workspace), filesInRows(library->tables())) << round;
        // Either 40 or 80 rows are left; 57, say, would be a paste cut in half.
        EXPECT_EQ(library->tables().assets.rows().size() % count, 0);
        const bool copied = library->tables().assets.rows().size() > count;
        // The bool adds one folder for a finished paste and none for an undone one.
        EXPECT_EQ(imported.entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), before + copied) << "empty folders stay";
        library.reset();
        QThreadPool::globalInstance()->waitForDone(); // the next process needs a library, and this one a quiet moment to fork
        // Later rounds rely on starting with 40 rows, as copied means more than that.
        if (copied)
            break;
    }
}

TEST(FullDisk, LeavesNoCopyOfAPaste)
{
    const WorkspaceFolder folder;
    const QString workspace = folder.filePath(u"Pelora"_s);
    QDir(folder.path()).mkdir(u"Pelora"_s);
    ChildProcess small([&] {
        // The limit and the variable must be set first, since nothing after becomeCopying runs
        // once the program is replaced.
        limitDisk(workspace, 24 << 20);
        qputenv("COPY_SMALL_DISK", "1");
        becomeCopying(workspace);
    });
    // The checks are made in the child, whose exit status brings their outcome here.
    EXPECT_TRUE(small.succeeded());
}
