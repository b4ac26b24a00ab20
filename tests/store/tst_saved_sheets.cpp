/*
 * Checks which items a contact sheet shows, for sheets made from chosen assets and for those that
 * belong to a comparison. A comparison's sheet takes in what its jobs made and stores only the
 * additions, so edits, trashing and restoring have to agree on what the user removed. The later
 * tests open the workspace again, or call the backfill directly, to see when a comparison without
 * a sheet gets one.
 */
#include "store/backfills.h"
#include "store/lookups.h"
#include "store/saved_sheets.h"
#include "store/store_test.h"
#include "support/full_disk.h"

namespace {

class SavedSheetsTest : public StoreTest {
protected:
    const GenerationJob *addComparisonJob(const QString &prompt, const QString &status = u"completed"_s)
    {
        GenerationRequest request{.prompt = prompt};
        request.comparisonID = comparison;
        GenerationJob job(std::nullopt, request);
        // Counts from 1 rather than from the clock, so a test can name the date of the first job.
        job.createdAt = {++m_seconds};
        job.status = status;
        return insert(job);
    }
    QUuid addOutput(const GenerationJob *job)
    {
        const QUuid id = addItem();
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = id;
        generation.jobID = job->id;
        generation.prompt = u"  A  red\n fox"_s;
        insert(generation);
        return id;
    }
    QUuid addItem() { return addAsset(u"Inbox/generated/%1.png"_s.arg(++m_items)); }
    void setTrashed(const QUuid &id, bool trashed)
    {
        const auto date = trashed ? std::optional(Date::now()) : std::nullopt;
        store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::deletedAt, date); });
    }
    const ContactSheet &addBatchSheet() { return *insert(ContactSheet(std::nullopt, u"Foxes"_s, comparison, {}, Date::now())); }
    // The `::` is needed because this method hides the free function of the same name.
    QList<QUuid> shown(const ContactSheet &sheet) const { return ::shown(store.tables(), sheet); }

    const QUuid comparison = QUuid::createUuid();
    SavedSheets sheets{store};

private:
    double m_seconds = 0;
    int m_items = 0;
};

} // namespace

TEST_F(SavedSheetsTest, ComparesTwoToEightDifferentItems)
{
    const QUuid imported = addItem();
    QList<QUuid> ids{imported};
    const std::string wrongCount = "Select 2–8 assets to compare.";
    EXPECT_EQ(refusal([&] { sheets.createContactSheet({imported, imported}, {}); }), wrongCount);
    while (ids.size() < 9)
        ids.append(addItem());
    EXPECT_EQ(refusal([&] { sheets.createContactSheet(ids, {}); }), wrongCount);
    // Nine are refused and eight pass. None of the eight has a prompt, so the title counts them;
    // below, the generated item's prompt becomes the title with its white space tidied.
    ids.removeLast();
    const ContactSheet &sheet = sheets.createContactSheet(ids, {});
    EXPECT_EQ(sheet.title, u"Comparison of 8 assets"_s);
    EXPECT_EQ(shown(sheet), ids);
    EXPECT_EQ(undoSteps(), QStringList(u"Create Contact Sheet"_s));

    const QUuid made = addOutput(addComparisonJob(u"x"_s));
    EXPECT_EQ(sheets.createContactSheet({made, imported}, {}).title, u"A red fox"_s);
}

TEST_F(SavedSheetsTest, AnEditDropsNoItemThatIsInTheTrash)
{
    const GenerationJob *job = addComparisonJob(u"x"_s);
    const QUuid a = addOutput(job), b = addOutput(job), c = addOutput(job), added = addItem(), other = addItem();
    const ContactSheet &sheet = addBatchSheet();
    sheets.setContactSheetAssets(sheet.id, {a, b, c, added, added});
    EXPECT_EQ(sheet.assetIDs, QList({added})) << "what its jobs made isn't kept twice";

    setTrashed(b, true);
    setTrashed(added, true);
    // The user sees only `a` and `c` here, so leaving out `a` removes it, while `b` and `added`,
    // hidden in the Trash, must survive the edit.
    sheets.setContactSheetAssets(sheet.id, {c, other}); // without `a`
    EXPECT_EQ(shown(sheet), QList({c, other}));
    setTrashed(b, false);
    setTrashed(added, false);
    EXPECT_EQ(shown(sheet), QList({b, c, other, added}));

    setTrashed(a, true);
    // `a` was removed before it went to the Trash, so this edit mustn't take it for a hidden item
    // to keep.
    sheets.setContactSheetAssets(sheet.id, {b, c});
    setTrashed(a, false);
    EXPECT_EQ(shown(sheet), QList({b, c})) << "what the user had removed stays away";
    EXPECT_EQ(undoSteps().last(), u"Edit Contact Sheet"_s);
}

TEST_F(SavedSheetsTest, OnlyComparisonsWithoutASheetGetOneAtTheNextOpening)
{
    // Both jobs share one comparison, so they yield a single sheet with the title and date of the
    // older one.
    addComparisonJob(u"  First\tprompt "_s);
    addComparisonJob(u"Second prompt"_s);
    const QString path = store.workspacePath();
    const auto reopen = [&] {
        open(u"Other"_s);
        waited(store.openWorkspace(path));
        return store.tables().contactSheets.rows();
    };
    Rows<ContactSheet> found = reopen();
    ASSERT_EQ(found.size(), 1);
    EXPECT_EQ(found.first()->title, u"First prompt"_s);
    EXPECT_EQ(found.first()->createdAt, Date{1});

    // This only moves the sheet to the Trash. Its row stays and still counts, so reopening makes
    // no second one.
    sheets.deleteContactSheet(found.first()->id);
    found = reopen();
    ASSERT_EQ(found.size(), 1);
    sheets.restoreContactSheet(found.first()->id);
    sheets.deletePermanently(found.first()->id);
    EXPECT_TRUE(undoSteps().isEmpty());
    // The jobs are still there, so the workspace must remember that this comparison's sheet was
    // deleted for good.
    EXPECT_TRUE(reopen().isEmpty()) << "a deleted sheet came back";
}

TEST_F(SavedSheetsTest, AFullDiskKeepsNobodyOut)
{
    addComparisonJob(u"x"_s);
    {
        // The disk is full only until the end of this block. The backfill must neither throw nor
        // leave a row behind, and the next call succeeds.
        const FullDisk full;
        backfillContactSheets(*store.library());
    }
    EXPECT_EQ(store.tables().contactSheets.rows().size(), 0);
    backfillContactSheets(*store.library());
    EXPECT_EQ(store.tables().contactSheets.rows().size(), 1);
}
