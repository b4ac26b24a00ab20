#include "store/lookups.h"
#include "store/saved_sheets.h"
#include "store/store_test.h"

namespace {

class SavedSheetsTest : public StoreTest {
protected:
    const GenerationJob *addComparisonJob(const QString &prompt, const QString &status = QStringLiteral("completed"))
    {
        GenerationRequest request{.prompt = prompt};
        request.comparisonID = comparison;
        GenerationJob job(std::nullopt, request);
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
        generation.prompt = QStringLiteral("  A  red\n fox");
        insert(generation);
        return id;
    }
    QUuid addItem() { return addAsset(QStringLiteral("Inbox/generated/%1.png").arg(++m_items)); }
    void setTrashed(const QUuid &id, bool trashed)
    {
        const auto date = trashed ? std::optional(Date::now()) : std::nullopt;
        store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::deletedAt, date); });
    }
    const ContactSheet &addBatchSheet()
    {
        return *insert(ContactSheet(std::nullopt, QStringLiteral("Foxes"), comparison, {}, Date::now()));
    }
    QList<QUuid> shown(const ContactSheet &sheet) const { return ::shown(store.tables(), sheet); }
    bool isAt(const Place &place, const ContactSheet &sheet) const { return sheets.sheets(place).contains(&sheet); }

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
    ids.removeLast();
    const ContactSheet &sheet = sheets.createContactSheet(ids, {});
    EXPECT_EQ(sheet.title, QStringLiteral("Comparison of 8 assets"));
    EXPECT_EQ(shown(sheet), ids);
    EXPECT_EQ(undoSteps(), QStringList(QStringLiteral("Create Contact Sheet")));

    const QUuid made = addOutput(addComparisonJob(QStringLiteral("x")));
    EXPECT_EQ(sheets.createContactSheet({made, imported}, {}).title, QStringLiteral("A red fox"));
}

TEST_F(SavedSheetsTest, AnEditDropsNoItemThatIsInTheTrash)
{
    const GenerationJob *job = addComparisonJob(QStringLiteral("x"));
    const QUuid a = addOutput(job), b = addOutput(job), c = addOutput(job), added = addItem(), other = addItem();
    const ContactSheet &sheet = addBatchSheet();
    sheets.setContactSheetAssets(sheet.id, {a, b, c, added, added});
    EXPECT_EQ(sheet.assetIDs, QList({added})) << "what its jobs made isn't kept twice";

    setTrashed(b, true);
    setTrashed(added, true);
    sheets.setContactSheetAssets(sheet.id, {c, other}); // without `a`
    EXPECT_EQ(shown(sheet), QList({c, other}));
    setTrashed(b, false);
    setTrashed(added, false);
    EXPECT_EQ(shown(sheet), QList({b, c, other, added}));

    setTrashed(a, true);
    sheets.setContactSheetAssets(sheet.id, {b, c});
    setTrashed(a, false);
    EXPECT_EQ(shown(sheet), QList({b, c})) << "what the user had removed stays away";
    EXPECT_EQ(undoSteps().last(), QStringLiteral("Edit Contact Sheet"));
}

TEST_F(SavedSheetsTest, EachPlaceListsItsSheets)
{
    Project project;
    project.id = QUuid::createUuid();
    insert(project);
    const QUuid a = addItem(), b = addItem();
    const ContactSheet &inbox = sheets.createContactSheet({a, b}, {});
    const ContactSheet &projects = sheets.createContactSheet({a, addItem()}, project.id);
    store.library()->edit([&](Edit &edit) {
        edit.set(&asset(b), &Asset::favorite, true);
        edit.set(&projects, &ContactSheet::createdAt, Date::now() + -8 * 86'400.);
    });
    sheets.renameContactSheet(projects.id, QStringLiteral(" Old \n"));
    EXPECT_EQ(projects.title, QStringLiteral("Old"));
    EXPECT_EQ(sheets.sheets(Place::all), Rows<ContactSheet>({&inbox, &projects}));
    EXPECT_EQ(sheets.sheets(Place::inbox), Rows<ContactSheet>({&inbox}));
    EXPECT_EQ(sheets.sheets(project.id), Rows<ContactSheet>({&projects}));
    EXPECT_EQ(sheets.sheets(Place::recent), Rows<ContactSheet>({&inbox})) << "a new name doesn't make a sheet recent";
    EXPECT_EQ(sheets.sheets(Place::favorites), Rows<ContactSheet>({&inbox}));

    sheets.deleteContactSheet(inbox.id);
    EXPECT_EQ(sheets.sheets(Place::all), Rows<ContactSheet>({&projects}));
    EXPECT_EQ(sheets.sheets(Place::trash), Rows<ContactSheet>({&inbox}));
    sheets.restoreContactSheet(inbox.id);
    EXPECT_TRUE(isAt(Place::inbox, inbox));
    EXPECT_EQ(refusal([&] { sheets.renameContactSheet(inbox.id, QStringLiteral(" ")); }), "Give the contact sheet a name.");
}

TEST_F(SavedSheetsTest, ASheetHidesWhileTheTrashLeavesTooLittleToCompare)
{
    const QUuid a = addItem(), b = addItem();
    const ContactSheet &chosen = sheets.createContactSheet({a, b}, {});
    setTrashed(a, true);
    EXPECT_FALSE(isAt(Place::all, chosen));
    setTrashed(a, false);
    sheets.setContactSheetAssets(chosen.id, {a});
    EXPECT_TRUE(isAt(Place::all, chosen)) << "the user left one item";

    const ContactSheet &batch = addBatchSheet();
    const GenerationJob *job = addComparisonJob(QStringLiteral("x"));
    EXPECT_TRUE(isAt(Place::all, batch)) << "nothing has come yet";
    setTrashed(addOutput(job), true);
    addOutput(job);
    EXPECT_FALSE(isAt(Place::all, batch));
    addComparisonJob(QStringLiteral("x"), QStringLiteral("failed"));
    EXPECT_TRUE(isAt(Place::all, batch)) << "the failed job may be retried";
}

TEST_F(SavedSheetsTest, OnlyComparisonsWithoutASheetGetOneAtTheNextOpening)
{
    addComparisonJob(QStringLiteral("  First\tprompt "));
    addComparisonJob(QStringLiteral("Second prompt"));
    const QString path = store.workspacePath();
    const auto reopen = [&] {
        open(QStringLiteral("Other"));
        waited(store.openWorkspace(path));
        return store.tables().contactSheets.rows();
    };
    Rows<ContactSheet> found = reopen();
    ASSERT_EQ(found.size(), 1);
    EXPECT_EQ(found.first()->title, QStringLiteral("First prompt"));
    EXPECT_EQ(found.first()->createdAt, Date{1});

    sheets.deleteContactSheet(found.first()->id);
    found = reopen();
    ASSERT_EQ(found.size(), 1);
    sheets.restoreContactSheet(found.first()->id);
    sheets.deletePermanently(found.first()->id);
    EXPECT_TRUE(undoSteps().isEmpty());
    EXPECT_TRUE(reopen().isEmpty()) << "a deleted sheet came back";
}
