/*
 * Checks the order, the filtering and the fallbacks of the store's lookup functions. A test
 * inserts jobs, generations, items or sheets through the fixture, calls a lookup on the tables or
 * the library and compares the ids, positions, URLs or prompts that come back. Records are mostly
 * inserted in another order than the expected one, so insertion order alone cannot pass. The
 * helpers share one comparison id and a running clock, and both start anew with each test because
 * the test framework builds a fresh fixture.
 */
#include "store/lookups.h"
#include "store/store_test.h"

#include <filesystem>

namespace {

class LookupsTest : public StoreTest {
protected:
    // Jobs made here belong to the fixture's one comparison. Each is a second younger than the one
    // before, so the order of the calls is the order of age.
    const GenerationJob *addComparisonJob(std::optional<qint64> order)
    {
        GenerationRequest request;
        request.comparisonID = comparison;
        request.comparisonOrder = order;
        GenerationJob job(std::nullopt, request);
        job.createdAt = {seconds++};
        return insert(job);
    }
    // Ties an item to a job. The item need not exist, which lets a test describe an output whose
    // item is gone. With copiedFrom set, the generation stands for a pasted copy.
    const Generation *addGeneration(const QUuid &asset, const GenerationJob *job, std::optional<QUuid> copiedFrom = {})
    {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = asset;
        generation.jobID = job->id;
        generation.copiedFromAssetID = copiedFrom;
        return insert(generation);
    }
    QUuid addOutput(const GenerationJob *job, const char *name)
    {
        const QUuid id = addAsset(u"Inbox/generated/"_s + QString::fromLatin1(name));
        addGeneration(id, job);
        return id;
    }
    template<class Record>
    static QList<QUuid> ids(const Rows<Record> &rows)
    {
        QList<QUuid> all;
        for (const Record *row : rows)
            all.append(row->id);
        return all;
    }

    const QUuid comparison = QUuid::createUuid();
    double seconds = 0;
};

} // namespace

TEST_F(LookupsTest, SelectedItemsComeNewestFirst)
{
    const auto add = [&](const char *path, double createdAt) {
        Asset asset(std::nullopt, MediaType::image, QString::fromLatin1(path), QString(), {});
        asset.createdAt = {createdAt};
        return insert(asset)->id;
    };
    const QUuid oldest = add("a.png", 1);
    const QUuid second = add("b.png", 2);
    const QUuid first = add("B.png", 2);
    // The unknown id is dropped. Both files of time 2 come before the one of time 1, and between
    // them B.png precedes b.png, although it was added later.
    EXPECT_EQ(ids(assets(store.tables(), {oldest, second, QUuid::createUuid(), first})), QList({first, second, oldest}));
}

TEST_F(LookupsTest, OutputsOfAJobComeByFileName)
{
    const GenerationJob *job = addJob(u"completed"_s);
    // Numbers in names count as numbers and case is ignored: A-1, a-2, a-10. Plain text order
    // would put a-10 before a-2.
    const QUuid ten = addOutput(job, "a-10.png");
    const QUuid two = addOutput(job, "a-2.png");
    const QUuid one = addOutput(job, "A-1.png");
    addGeneration(QUuid::createUuid(), job); // its item is gone
    addGeneration(addAsset(), job, ten);     // a pasted copy
    EXPECT_EQ(ids(outputs(store.tables(), *job)), QList<QUuid>({one, two, ten}));
}

TEST_F(LookupsTest, SheetsListTheirBatchAndWhatWasAdded)
{
    // The creation times are 0, 1, 2 and 3 in the order of these calls. Jobs without a place in
    // the comparison come first, newest first (2, then 1), followed by the others by their place,
    // 1 before 2, whatever their age.
    const GenerationJob *third = addComparisonJob(2);
    const GenerationJob *older = addComparisonJob(std::nullopt);
    const GenerationJob *newer = addComparisonJob(std::nullopt);
    const GenerationJob *second = addComparisonJob(1);
    EXPECT_EQ(comparisonJobs(store.tables(), comparison), Rows<GenerationJob>({newer, older, second, third}));

    const QUuid b = addOutput(second, "b.png");
    const QUuid a = addOutput(older, "a.png");
    const QUuid gone = QUuid::createUuid();
    const QUuid excluded = addAsset();
    ContactSheet sheet(std::nullopt, {}, comparison, {b, gone, excluded}, Date::now());
    sheet.excludedAssetIDs = {excluded};
    // The outputs of the comparison's jobs come first, in the order of the jobs: a from older, b
    // from second. The sheet's own ids follow, so b appears twice and the id without an item
    // stays. Only the excluded id is left out.
    EXPECT_EQ(listed(store.tables(), sheet), QList<QUuid>({a, b, b, gone}));
    sheet.comparisonID = std::nullopt;
    // Without a comparison only the sheet's own ids remain, and the exclusion still holds.
    EXPECT_EQ(listed(store.tables(), sheet), QList<QUuid>({b, gone}));
}

TEST_F(LookupsTest, ReferencesComeAsTheyWereSent)
{
    const Generation *generation = addGeneration(addAsset(), addJob(u"completed"_s));
    QList<qint64> positions;
    // Inserted as 3, 1, 2, so the expected 1, 2, 3 can only come from sorting by position.
    for (const qint64 position : {3, 1, 2})
        insert(ReferenceAsset(generation->id, QUuid::createUuid(), position));
    for (const ReferenceAsset *reference : references(store.tables(), *generation))
        positions.append(reference->position);
    EXPECT_EQ(positions, QList<qint64>({1, 2, 3}));
}

TEST_F(LookupsTest, NoItemShowsAFileOutsideTheWorkspace)
{
    // The letter lies beside the workspace, one level above its root. Seen from Inbox that is two
    // levels up, hence the link's target.
    Folder(folder.path()).write(u"letter.png"_s, "private");
    std::filesystem::create_symlink("../../letter.png", path(u"Inbox/link.png"_s).toStdString());
    // A copy, so the paths set below change neither the store's record nor what other lookups see.
    Asset item = asset(addAsset());
    EXPECT_EQ(url(*store.library(), item), QUrl::fromLocalFile(path(u"Inbox/generated/a.png"_s)));
    EXPECT_TRUE(thumbnailURL(*store.library(), item).isLocalFile());
    // Three ways to name a wrong file: climbing out with "..", a link inside the workspace that
    // leads out, and a full path where a path relative to the workspace belongs.
    for (const QString &file : {u"../letter.png"_s, u"Inbox/link.png"_s, path(u"x.png"_s)}) {
        item.localFilePath = file;
        item.thumbnailFilePath = file;
        EXPECT_TRUE(url(*store.library(), item).isEmpty()) << file.toStdString();
        EXPECT_TRUE(thumbnailURL(*store.library(), item).isEmpty()) << file.toStdString();
    }
    item.thumbnailFilePath = std::nullopt;
    EXPECT_TRUE(thumbnailURL(*store.library(), item).isEmpty());
}

TEST_F(LookupsTest, TheRequestThatMadeAnItemIsItsRecipeOrElseItsJobs)
{
    const Asset &item = asset(addAsset());
    const auto found = [&] {
        // The leading :: is needed, since the variable being declared already hides the function
        // of the same name in its own initializer.
        const auto request = ::request(*store.library(), item);
        return request ? request->prompt.toStdString() + (request->comparisonID ? " compared" : "") : "none";
    };
    EXPECT_EQ(found(), "none");
    GenerationRequest sent{.prompt = u"A fox"_s};
    // found() would add " compared" if the comparison came along. The answers below lack it, so
    // the lookup drops the comparison from the request that it returns.
    sent.comparisonID = comparison;
    const GenerationJob *job = insert(GenerationJob(std::nullopt, sent));
    const Generation *generation = addGeneration(item.id, job);
    EXPECT_EQ(found(), "A fox");
    // Takes a pointer to a member, so one helper can change different fields of the generation,
    // each in an edit of its own.
    const auto set = [&](auto member, auto value) {
        store.library()->edit([&](Edit &edit) { edit.set(generation, member, value); });
    };
    sent.prompt = u"A hare"_s;
    set(&Generation::recipeData, std::optional(encodeJson(sent)));
    EXPECT_EQ(found(), "A hare");
    set(&Generation::recipeData, std::optional(QByteArray("{")));
    // A lone brace is no complete JSON, so the recipe cannot be decoded and the job's request
    // answers again.
    EXPECT_EQ(found(), "A fox");
    set(&Generation::status, u"imported"_s);
    // An imported generation has no request to show, even though its job still holds one.
    EXPECT_EQ(found(), "none");
}
