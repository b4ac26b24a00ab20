/*
 * Checks what emptying the Trash deletes, what it keeps and when it refuses, also when the process
 * is killed midway or the disk is full. Most tests add items through the fixture, trash some,
 * empty the Trash and compare the tables, the files under Inbox and the ledger of charges. The
 * functions fsync, fdatasync and unlinkat are defined here in place of the C library's. They share
 * static state that counts steps towards a kill, skips syncing or makes one file undeletable, so a
 * test that sets it in this process has to reset it.
 */
#include "base/json.h"
#include "model/generation_cost.h"
#include "model/sequence.h"
#include "store/curation.h"
#include "store/lookups.h"
#include "store/month_spend.h"
#include "store/projects.h"
#include "store/store_test.h"
#include "store/trash.h"
#include "store/undo.h"
#include "support/faults.h"
#include "workspace/purge_journal.h"

#include <QCoreApplication>
#include <QDirIterator>
#include <QProcess>
#include <QStorageInfo>

#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <filesystem>

// In a process that is to be killed, each time that it is about to change the disk for good is a step. What it has written stays,
// synced or not, so waiting for the disk is spared.
static std::atomic<int> stepsLeft = -1;
static std::atomic<bool> sparingDisk = false;

// A negative count never kills. With 0 the first step does, and with 2 two steps pass and the
// third kills. SIGKILL can't be handled, so no destructor or buffer gets a chance to tidy up.
static void step()
{
    if (stepsLeft >= 0 && stepsLeft-- == 0)
        raise(SIGKILL);
}

// The step comes before the sync, so a kill strikes while that is still to be done. The kernel is
// called directly, because calling fsync by name would end up here again.
extern "C" int fsync(int file)
{
    step();
    return sparingDisk ? 0 : int(syscall(SYS_fsync, file));
}

extern "C" int fdatasync(int file)
{
    step();
    return sparingDisk ? 0 : int(syscall(SYS_fdatasync, file));
}

static std::atomic<const char *> lockedFile = nullptr; // can't be deleted

// Only the name as it was passed is compared, whatever folder it is relative to. A refused
// deletion counts as a step too.
extern "C" int unlinkat(int folder, const char *name, int flags)
{
    step();
    if (const char *locked = lockedFile; locked && strcmp(name, locked) == 0) {
        errno = EBUSY;
        return -1;
    }
    return int(syscall(SYS_unlinkat, folder, name, flags));
}

namespace {

class TrashTest : public StoreTest {
protected:
    QUuid add(const char *name, bool trashed = true)
    {
        const QUuid id = addAsset(u"Inbox/generated/"_s + QString::fromLatin1(name));
        if (trashed)
            moveToTrash(&asset(id));
        return id;
    }
    template<class Record>
    void moveToTrash(const Record *row)
    {
        store.library()->edit([&](Edit &edit) { edit.set(row, &Record::deletedAt, std::optional(Date::now())); });
    }
    // Says that `made` came of `from`, which was sent to the model.
    void link(const QUuid &from, const QUuid &made)
    {
        // An item that has a generation keeps it and only gets one more reference. Otherwise one
        // is made here, so linked items have one in any case.
        const Generation *generation = store.tables().generationIndex.first(made);
        insert(AssetRelationship(from, made, RelationshipType::generatedFrom));
        insert(ReferenceAsset(generation ? generation->id : generate(made)->id, from, 0));
    }
    // Without a cost the generation's price stays unknown, which is not the same as free. The
    // default job is a new id for each call, with no job record behind it. The returned row
    // belongs to the tables, so tests that need it after emptying copy it first.
    const Generation *generate(
        const QUuid &asset, std::optional<GenerationCost> cost = {}, const QUuid &job = QUuid::createUuid())
    {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = asset;
        generation.jobID = job;
        generation.prompt = u"A fox"_s;
        generation.model = u"model"_s;
        generation.provider = u"fal.ai"_s;
        generation.status = u"completed"_s;
        generation.createdAt = Date::now();
        generation.parametersJSON = u"{}"_s;
        if (cost)
            generation.recordCost(*cost);
        return insert(std::move(generation));
    }
    // A sheet with the same comparison id shows what this job made, without listing items of its
    // own.
    const GenerationJob *compare(const QUuid &comparison)
    {
        GenerationRequest request;
        request.comparisonID = comparison;
        GenerationJob job(std::nullopt, request);
        job.status = u"completed"_s;
        return insert(std::move(job));
    }
    QUuid addSheet(const QList<QUuid> &items, std::optional<QUuid> comparison = {})
    {
        return insert(ContactSheet(std::nullopt, u"Foxes"_s, comparison, items, Date::now()))->id;
    }
    const ContactSheet *sheet(const QUuid &id) const { return store.tables().contactSheets.record(id); }

    // Waits until emptying is over and gives the number of items deleted. Sheets and sequences
    // don't count, and a refusal comes out as an exception for the tests to read.
    int empty() { return waited(trash.emptyTrash()); }
    // Bare names of the files in Inbox and the folders below it, sorted. Thumbnails are among
    // them, so an item with a thumbnail counts as two.
    QStringList media() const
    {
        QStringList files;
        for (QDirIterator all(path(u"Inbox"_s), QDir::Files, QDirIterator::Subdirectories); all.hasNext();)
            files.append(QFileInfo(all.next()).fileName());
        files.sort();
        return files;
    }

    Trash trash{store};
};

} // namespace

TEST_F(TrashTest, ItemsGoWithTheirFilesAndWhatIsOnlyAboutThem)
{
    EXPECT_EQ(empty(), 0);
    const QUuid live = add("live.png", false);
    const QUuid gone = add("gone.png");
    // Linked both ways, the deleted item is once the source and once the result, so its records
    // have to be found from either side.
    link(live, gone);
    link(gone, live);
    // This saved reference only loses the deleted item, as another is left in it. The next one
    // holds nothing else and goes altogether.
    const QUuid reference = insert(SavedReference(u"fox"_s, u"Generic"_s, std::nullopt, {gone, live}, {}, {}))->id;
    insert(SavedReference(u"hare"_s, u"Generic"_s, std::nullopt, {gone}, {}, {}));
    Project project(u"Rome"_s, u"Rome"_s);
    project.coverAssetID = gone;
    const QUuid projectID = insert(project)->id;
    ClipSequence film(std::nullopt, u"Film"_s);
    film.clipsData = encodeJson(QList<SequenceClip>{{.assetID = gone}, {.assetID = live}});
    film.soundsData = encodeJson(QList<SequenceSound>{{.assetID = gone}});
    const QUuid filmID = insert(film)->id;
    // Gives the history a step, which emptying has to clear.
    store.library()->edit(u"Rating"_s, [&](Edit &edit) { edit.set(&asset(live), &Asset::rating, std::optional<qint64>(3)); });

    EXPECT_EQ(empty(), 1);
    const Tables &tables = store.tables();
    EXPECT_EQ(tables.assets.rows(), Rows<Asset>{&asset(live)});
    EXPECT_EQ(media(), QStringList({asset(live).thumbnailFilePath->section(u'/', -1), u"live.png"_s}));
    // Each link made one generation, and the live item's is left. Both references go: one belonged
    // to the deleted generation, the other named the deleted item as its source.
    EXPECT_EQ(tables.generations.rows().size(), 1);
    EXPECT_TRUE(tables.references.rows().isEmpty());
    EXPECT_EQ(tables.savedReferences.rows().size(), 1);
    EXPECT_EQ(tables.savedReferences.record(reference)->assetIDs, QList{live});
    EXPECT_FALSE(tables.projects.record(projectID)->coverAssetID);
    const ClipSequence *left = tables.sequences.record(filmID);
    EXPECT_EQ(left->clips().size(), 1);
    EXPECT_TRUE(left->sounds().isEmpty());
    EXPECT_EQ(undoSteps(), QStringList());
}

TEST_F(TrashTest, ADeletedItemKeepsItsPlaceInTheLineageOfALiveOne)
{
    const QUuid a = add("a.png", false), b = add("b.png"), c = add("c.png", false), d = add("d.png"), e = add("e.png");
    // The chain runs from a to e, and only a and c are live.
    link(a, b);
    link(b, c);
    link(c, d);
    link(d, e);
    const auto links = [&] {
        QStringList all;
        for (const AssetRelationship *link : store.tables().relationships.rows()) {
            // Writes a link as the places of its two ends, so that from a to b becomes 01.
            const QList ids{a, b, c, d, e};
            all.append(u"%1%2"_s.arg(ids.indexOf(link->parentAssetID)).arg(ids.indexOf(link->childAssetID)));
        }
        return all.join(u' ').toStdString();
    };
    EXPECT_EQ(empty(), 3);
    // The deleted b stays in the chain because the live c came of it. Nothing live came of d or e,
    // so their links go. Once c is deleted too, a has no live descendants and the rest goes as
    // well.
    EXPECT_EQ(links(), "01 12");
    moveToTrash(&asset(c));
    EXPECT_EQ(empty(), 1);
    EXPECT_EQ(links(), "");
}

TEST_F(TrashTest, ASheetGoesWhenTooFewItemsAreLeft)
{
    const QUuid one = add("1.png", false), two = add("2.png", false), gone = add("3.png"), other = add("4.png");
    const QUuid batch = QUuid::createUuid();
    const GenerationJob *job = compare(batch);
    for (const QUuid &id : {one, gone})
        generate(id, {}, job->id);
    // Lists no items itself: it shows those of the job with the same comparison id, which are one
    // and gone.
    const QUuid compared = addSheet({}, batch);
    // A sheet goes if it loses an item and fewer than two are left. The first goes from three to
    // two and stays, the second from three to one and goes. Those with one item or none lose
    // nothing and stay, and the last one loses its only item.
    const QUuid kept = addSheet({one, gone, two}), few = addSheet({gone, other, one}), trimmed = addSheet({one}),
                nothing = addSheet({}), lost = addSheet({gone});
    EXPECT_EQ(empty(), 2);
    EXPECT_EQ(sheet(kept)->assetIDs, QList({one, two}));
    EXPECT_TRUE(sheet(trimmed) && sheet(nothing));
    EXPECT_FALSE(sheet(few) || sheet(lost) || sheet(compared));
    EXPECT_TRUE(store.tables().jobs.record(job->id)->sheetDeleted) << "or it gets another sheet at the next opening";
}

TEST_F(TrashTest, SheetsAndSequencesGoWithoutItems)
{
    const QUuid batch = QUuid::createUuid();
    const QUuid job = compare(batch)->id, other = compare(QUuid::createUuid())->id;
    moveToTrash(sheet(addSheet({}, batch)));
    moveToTrash(insert(ClipSequence(std::nullopt, u"Film"_s)));
    const QUuid live = add("live.png", false);
    store.library()->edit(u"Rating"_s, [&](Edit &edit) { edit.set(&asset(live), &Asset::rating, std::optional<qint64>(3)); });
    // No item was deleted, so the count is 0, yet the sheet and the sequence are gone.
    EXPECT_EQ(empty(), 0);
    EXPECT_TRUE(store.tables().contactSheets.rows().isEmpty() && store.tables().sequences.rows().isEmpty());
    EXPECT_EQ(undoSteps(), QStringList());
    // Opening another workspace and coming back reads the jobs from disk, which shows that the
    // mark was saved. The other job had no sheet deleted and must not be marked.
    open(u"Other"_s);
    open();
    EXPECT_TRUE(store.tables().jobs.record(job)->sheetDeleted);
    EXPECT_FALSE(store.tables().jobs.record(other)->sheetDeleted);
}

TEST_F(TrashTest, KeepsWhatThingsHaveCost)
{
    const QUuid paid = add("paid.png"), unknown = add("unknown.png"), imported = add("imported.png"), copy = add("copy.png");
    // Copies, since the rows themselves are deleted below.
    const Generation first =
        *generate(paid, GenerationCost{.perImageUSD = 0.03, .basis = "peloraCredits", .note = "Paid.", .credits = 3});
    const Generation second = *generate(unknown);
    // Neither of these adds to what was spent: one was imported, and the other is a copy, so its 5
    // dollars don't count.
    store.library()->edit([&](Edit &edit) {
        edit.set(generate(imported), &Generation::status, u"imported"_s);
        edit.set(generate(copy, GenerationCost{.perImageUSD = 5}), &Generation::copiedFromAssetID, std::optional(paid));
    });
    ChargeLedger &ledger = store.extraCharges();
    // The first charge carries the job id of the paid generation and is the same 3 cents, so it
    // counts once. With the other charge that makes 0.03 + 1 = 1.03.
    ledger.add({{.id = first.jobID, .usd = 0.03}, {.title = "Improve Prompt with AI", .usd = 1}});
    MonthSpend spend(store);
    EXPECT_DOUBLE_EQ(spend.usd(), 1.03);

    EXPECT_EQ(empty(), 4);
    EXPECT_DOUBLE_EQ(spend.usd(), 1.03);
    // The charge under the job id has given way to one under the generation's own id, or the 3
    // cents would count twice. With the unknown cost and the charge of 1 dollar that makes three.
    // The import and the copy leave none.
    ASSERT_EQ(ledger.entries.size(), 3);
    const ExtraCharge expected{.id = first.id,
        .date = first.createdAt,
        .title = "paid.png",
        .detail = "A fox",
        .model = "model",
        .provider = "fal.ai",
        .mediaType = "image",
        .usd = 0.03,
        .credits = 3,
        .basis = "peloraCredits",
        .note = "Deleted from Trash. Paid."};
    EXPECT_EQ(*ledger.find(first.id), expected);
    EXPECT_EQ(ledger.find(second.id)->note, "Deleted from Trash. ");
    // A cost that nobody knew stays unknown and doesn't become zero.
    EXPECT_EQ(ledger.find(second.id)->usd, std::nullopt);
    // Reads the ledger from disk again, to show that what is in memory has been saved.
    EXPECT_EQ(ledger.reader()(store.library()->workspace()).entries, ledger.entries);
}

TEST_F(TrashTest, RefusesWhileSomethingNeedsIt)
{
    const QUuid id = add("a.png");
    generate(id);
    const GenerationJob *job = addJob(u"generating"_s, {id});
    EXPECT_EQ(refusal([&] { empty(); }), "Wait for current work to finish before emptying Trash.");
    // A job being salvaged no longer counts as current work, but it still needs its image, so the
    // refusal has another reason.
    store.setSalvaging(job->id, true);
    EXPECT_EQ(refusal([&] { empty(); }), "An active generation uses an image in Trash. Wait for it to finish.");
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"cancelled"_s); });
    store.library()->setBackingUp(true);
    EXPECT_NE(refusal([&] { empty(); }).find("backing up"), std::string::npos);
    store.library()->setBackingUp(false);

    // Costs that can't be kept keep the items.
    const auto ledger = u".pelora/charges.json"_s;
    // The ledger is spoiled while another workspace is open, so that the next opening has to read
    // it like this.
    open(u"Other"_s);
    Folder(folder.filePath(u"Pelora"_s)).write(ledger, "{");
    open();
    EXPECT_NE(refusal([&] { empty(); }).find("spending history"), std::string::npos);
    EXPECT_EQ(store.tables().assets.rows().size(), 1);
    // The picture and its thumbnail are both still there, and the unreadable ledger hasn't been
    // written over.
    EXPECT_EQ(media().size(), 2);
    EXPECT_EQ(store.library()->workspace().read(ledger), "{");
}

TEST_F(TrashTest, ComesAfterTheMovesThatWereAskedForBefore)
{
    Projects projects(store);
    Undo undo(store);
    const QUuid project = projects.createProject(u"Rome"_s);
    const QUuid gone = add("gone.png"), live = add("live.png", false);
    // This step lies deeper in the history than the move. If the history outlived the emptying,
    // the last undo below would find it.
    waited(projects.renameItem(gone, u"renamed"_s));
    // None of these four is waited for before the next is asked for. Emptying has to let the move
    // and its undoing finish, or it would look for files where they no longer are.
    const auto moving = projects.moveItems({gone, live}, project);
    const auto undoing = undo.applyHistory(HistoryAction::undo);
    auto emptying = trash.emptyTrash();
    const auto tooLate = undo.applyHistory(HistoryAction::undo);
    EXPECT_EQ(waited(std::move(emptying)), 1);
    // The late undo may still be at work on files, so the result is looked at only when they are
    // at rest.
    waited(store.library()->filesAtRest());
    // The live item is back in Inbox, as its move was undone before the Trash was emptied.
    EXPECT_EQ(media(), QStringList({asset(live).thumbnailFilePath->section(u'/', -1), u"live.png"_s}));
    EXPECT_EQ(undoSteps(), QStringList());
    EXPECT_TRUE(store.library()->history().redo().empty());
}

TEST_F(TrashTest, WhatIsRestoredMeanwhileStays)
{
    const QUuid gone = add("gone.png"), restored = add("restored.png");
    generate(gone, GenerationCost{.perImageUSD = 1});
    generate(restored, GenerationCost{.perImageUSD = 2});
    auto emptying = trash.emptyTrash();
    const auto restore = [&] {
        store.library()->edit([&](Edit &edit) { edit.set(&asset(restored), &Asset::deletedAt, std::nullopt); });
    };
    // The ledger changes when the costs are noted, while the records still exist. Restoring the
    // item at that moment falls between the two. The connection serves once, so later changes of
    // the ledger don't repeat the edit.
    QObject::connect(&store.extraCharges(), &SideFileOwner::changed, &store, restore, Qt::SingleShotConnection);
    waited(std::move(emptying));
    EXPECT_EQ(store.tables().assets.rows(), Rows<Asset>{&asset(restored)});
    EXPECT_EQ(media().size(), 2);
    // The deleted item's 1 dollar comes from the ledger and the restored one's 2 from its
    // generation. If the restored item also counted in the ledger, this would be 5.
    EXPECT_DOUBLE_EQ(MonthSpend(store).usd(), 3);
}

TEST_F(TrashTest, WhatAnEditHasRemovedIsNotAddedUp)
{
    const Generation *gone = generate(add("gone.png"), GenerationCost{.perImageUSD = 1});
    generate(add("stays.png"), GenerationCost{.perImageUSD = 2});
    store.library()->edit([&](Edit &edit) {
        edit.remove(gone);
        // Asked within the edit, after the removal but before the edit is over, the sum must
        // already leave out the removed dollar.
        EXPECT_DOUBLE_EQ(MonthSpend(store).usd(), 2);
    });
}

// "Cat.png" is still to be deleted, and "cat.png" is another item's file. Some disks take both for one.
TEST_F(TrashTest, AFileThatAnotherItemWritesInOtherLettersStays)
{
    add("Cat.png");
    const QUuid kept = add("cat.png", false);
    EXPECT_EQ(empty(), 1);
    EXPECT_EQ(media().filter(u".png"_s), QStringList(u"cat.png"_s)) << "here they are two files";

    const Folder &workspace = store.library()->workspace();
    const QString file = asset(kept).localFilePath, other = u"Inbox/generated/Cat.png"_s;
    // With these links, names in other letters lead to the kept item's file here too, as they
    // would on a disk that ignores case.
    for (const QString &name : {other, u"Inbox/generated/Cat.pnG"_s})
        workspace.link(file, name); // a disk that ignores case finds the file by any of them
    // Notes the path as still to be deleted, as a run that was broken off would have left it.
    PurgeJournal(workspace).stagePurge({other});
    EXPECT_EQ(empty(), 0);
    // The name leads to a live item's file, so it stays. The journal forgets it all the same, or
    // each later run would take it up again.
    EXPECT_TRUE(workspace.exists(other));
    EXPECT_TRUE(PurgeJournal(workspace).pendingCleanupPaths().isEmpty());
}

TEST_F(TrashTest, FilesThatCannotBeDeletedAreTriedAgain)
{
    const QUuid shared = add("shared.png");
    Asset other = asset(shared); // another item knows the same file
    other.id = QUuid::createUuid();
    other.thumbnailFilePath.reset();
    other.deletedAt.reset();
    insert(other);
    add("locked.png");
    lockedFile = "locked.png";
    // In the first round both trashed records go, but locked.png can't be deleted. In the second,
    // next.png goes although the locked file fails again. The one record left is the live copy,
    // which also keeps shared.png.
    for (int time = 0; time < 2; ++time) {
        EXPECT_NE(refusal([&] { empty(); }).find("some files are still on disk"), std::string::npos);
        EXPECT_EQ(store.tables().assets.rows().size(), 1);
        EXPECT_EQ(media(), QStringList({u"locked.png"_s, u"shared.png"_s}));
        add("next.png"); // isn't kept by what is left
    }
    lockedFile = nullptr;
    // The item is the next.png of the second round. The locked file, whose record went long
    // before, is deleted now too but isn't counted.
    EXPECT_EQ(empty(), 1);
    EXPECT_EQ(media(), QStringList(u"shared.png"_s));
}

namespace {

// Each item has its file, and all that was ever paid counts once.
void expectWhole(const LibraryStore &store, qsizetype live, double paid)
{
    const Rows<Asset> &assets = store.tables().assets.rows();
    // Test files hold their own path as contents, so a missing, cut or exchanged file shows up.
    // Items still in the Trash are checked too: as long as there is a record, its file must be
    // there.
    for (const Asset *asset : assets)
        EXPECT_EQ(store.library()->workspace().read(asset->localFilePath), asset->localFilePath.toUtf8());
    EXPECT_EQ(std::ranges::count_if(assets, [](const Asset *asset) { return !asset->deletedAt; }), live);
    EXPECT_DOUBLE_EQ(MonthSpend(store).usd(), paid);
}

} // namespace

// Empties the Trash until it is killed.
TEST(Killed, DISABLED_EmptyingTheTrash)
{
    LibraryStore store;
    waited(store.openWorkspace(qEnvironmentVariable("KILLED_WORKSPACE")));
    // A change of the tables is a step as well, so the process can also die between that and the
    // next access to the disk.
    QObject::connect(&store, &LibraryStore::changed, step);
    // Set only after opening, so that the steps are counted from the emptying on.
    stepsLeft = qEnvironmentVariableIntValue("KILLED_STEP");
    sparingDisk = true;
    waited(Trash(store).emptyTrash());
    // Leaves at once, without destructors that could take further steps. Exit code 0 tells the
    // parent that the Trash was emptied before the steps ran out.
    _exit(0);
}

TEST_F(TrashTest, KilledAtAnyStepNothingIsLostOrCountedTwice)
{
    constexpr int live = 3, trashed = 130;
    sparingDisk = true;
    const auto end = qScopeGuard([] { sparingDisk = false; });
    for (int item = 0; item < live + trashed; ++item) {
        const QUuid id = add(qPrintable(QString::number(item)), item >= live);
        generate(id, GenerationCost{.perImageUSD = 0.25});
    }
    // Another workspace is opened and the thread pool waited for, so that nothing writes to the
    // first while it is copied.
    open(u"Other"_s);
    QThreadPool::globalInstance()->waitForDone();
    const std::filesystem::path home = folder.filePath(u"Pelora"_s).toStdString();
    const QString copy = folder.filePath(u"Copy"_s);

    bool killed = true;
    int number = 0;
    // Kills at each of the first 20 steps, then at 20, 60, 100 and so on, until a run gets to its
    // end unkilled. Each run starts from a fresh copy.
    for (; killed && !HasFailure(); number += number < 20 ? 1 : 40) {
        SCOPED_TRACE(number);
        std::filesystem::copy(home, copy.toStdString(), std::filesystem::copy_options::recursive);
        QProcess process;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"KILLED_WORKSPACE"_s, copy);
        environment.insert(u"KILLED_STEP"_s, QString::number(number));
        process.setProcessEnvironment(environment);
        // The test program starts itself with only the disabled test above, which an ordinary run
        // leaves out.
        process.start(QCoreApplication::applicationFilePath(),
            {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=Killed.DISABLED_EmptyingTheTrash"_s});
        process.waitForFinished(-1);
        killed = process.exitStatus() == QProcess::CrashExit;
        EXPECT_TRUE(killed || process.exitCode() == 0) << process.readAll().constData();

        open(u"Copy"_s);
        // The 133 items cost 33.25 in all, whether a cost now lies with a generation or in the
        // ledger. This must hold right after the kill, and again once a second emptying has
        // finished the work.
        expectWhole(store, live, 0.25 * (live + trashed));
        empty();
        expectWhole(store, live, 0.25 * (live + trashed));
        // Each live item has its picture and its thumbnail, and nothing of the trashed ones is
        // left.
        EXPECT_EQ(media().size(), 2 * live);
        open(u"Other"_s);
        QThreadPool::globalInstance()->waitForDone();
        std::filesystem::remove_all(copy.toStdString());
    }
    // Reached only if the run with 20 steps took place, which means that the first 20 kills all
    // struck.
    EXPECT_GT(number, 20);
}

TEST(TrashOnAFullDisk, MakesRoom)
{
    const WorkspaceFolder roomy, small;
    constexpr int count = 700;
    sparingDisk = true;
    const auto end = qScopeGuard([] { sparingDisk = false; });
    Library::open(roomy.path())->edit([&](Edit &edit) {
        for (int item = 0; item < count; ++item) {
            const QString file = u"Inbox/generated/%1.png"_s.arg(item);
            Folder(roomy.path()).write(file, QByteArray(10'000, 'x'));
            Asset asset(std::nullopt, MediaType::image, file, file, {});
            // The first 50 items stay live for now and 650 are in the Trash.
            if (item >= 50)
                asset.deletedAt = Date::now();
            Generation generation;
            generation.id = QUuid::createUuid();
            generation.assetID = edit.insert(asset)->id;
            // Makes the records large: 700 times 2000 characters that the library has to hold
            // besides the pictures.
            generation.parametersJSON = QString(2000, u' ');
            generation.estimatedCost = 1;
            edit.insert(generation);
        }
    });
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_TRUE(ChildProcess([&] {
        limitDisk(small.path(), 32 << 20);
        // A larger total shows that the limit of 32 MiB didn't take hold. The child then returns
        // without a failure, and nothing is tested.
        if (QStorageInfo(small.path()).bytesTotal() > 32 << 20)
            return; // mounting isn't allowed here
        std::filesystem::copy(roomy.path().toStdString(), small.path().toStdString(), std::filesystem::copy_options::recursive);
        QFile filler(small.filePath(u"filler"_s));
        ASSERT_TRUE(filler.open(QFile::WriteOnly | QFile::Unbuffered));
        // Writes blocks of 4096 bytes until one doesn't fit. The file is unbuffered, so a full
        // disk is noticed at the write itself.
        const auto fill = [&] {
            while (filler.write(QByteArray(4096, 'x')) == 4096) { }
        };
        fill();
        LibraryStore store;
        waited(store.openWorkspace(small.path()));
        // Filling again after opening, and once more after trashing, takes up what room those
        // steps have freed, so emptying starts on a full disk.
        fill();
        // The ids are gathered first, so the rows aren't being walked through while trashing
        // changes them.
        QList<QUuid> live;
        for (const Asset *asset : store.tables().assets.rows()) {
            if (!asset->deletedAt)
                live.append(asset->id);
        }
        Curation(store).trash(live);
        fill();
        // The 650 items from before and the 50 trashed just now make 700. Each had a cost, so the
        // ledger must end up with as many entries, written although there was no room at the
        // start.
        EXPECT_EQ(waited(Trash(store).emptyTrash()), count);
        EXPECT_EQ(QDir(small.filePath(u"Inbox/generated"_s)).entryList(QDir::Files).size(), 0);
        EXPECT_EQ(store.extraCharges().entries.size(), count);
    }).succeeded());
}
