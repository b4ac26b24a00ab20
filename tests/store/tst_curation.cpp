/*
 * Checks what a user does to items in the gallery, from marks and notes to trashing and restoring,
 * and what that does to undo, contact sheets and saved references. The tests change three pictures
 * through Curation and read the records back. Pointers from insert() are read again after later
 * edits, so they show the present state of a row.
 */
#include "store/curation.h"
#include "store/store_test.h"

namespace {

class CurationTest : public StoreTest {
protected:
    const ContactSheet *addSheet(const QList<QUuid> &assets, std::optional<QUuid> comparison = {})
    {
        return insert(ContactSheet(std::nullopt, u"Sheet"_s, comparison, assets, Date::now()));
    }
    const SavedReference *addReference(const QList<QUuid> &assets)
    {
        return insert(SavedReference(u"Ann"_s, u"Person"_s, std::nullopt, assets, {}, {}));
    }

    Curation curation{store};
    const QUuid a = addAsset(u"Inbox/generated/a.png"_s);
    const QUuid b = addAsset(u"Inbox/generated/b.png"_s);
    const QUuid c = addAsset(u"Inbox/generated/c.png"_s);
};

} // namespace

TEST_F(CurationTest, EachChangeIsOneStepOfUndo)
{
    curation.toggleFavorite(a);
    EXPECT_TRUE(asset(a).favorite);
    curation.toggleFavorite(a);
    EXPECT_FALSE(asset(a).favorite);
    curation.setRating({a}, 4);
    EXPECT_EQ(asset(a).rating, 4);
    // Zero clears a rating, which is then stored as no value.
    curation.setRating({a, b}, 0); // a step for each
    EXPECT_EQ(asset(a).rating, std::nullopt);
    // The item has no notes yet, so this adds no step. An empty text is another value than none
    // and adds one; setting it again adds none. Hence Notes stands in the list once.
    curation.setNotes(a, std::nullopt);
    curation.setNotes(a, QString());
    EXPECT_TRUE(asset(a).notes.has_value());
    curation.setNotes(a, QString());
    curation.trash({b});
    // b is in the trash, so the status is set for a alone.
    curation.setStatus({a, b}, AssetStatus::final);
    EXPECT_EQ(asset(a).statusRaw, u"final"_s);
    EXPECT_EQ(asset(b).statusRaw, u"draft"_s);
    EXPECT_EQ(undoSteps().join(u',').toStdString(), "Favorite,Favorite,Rating,Rating,Notes,Move to Trash,Status");
}

TEST_F(CurationTest, ReferencesOfActiveJobsStayOutOfTheTrash)
{
    for (const char *status : {"completed", "failed", "cancelled"})
        addJob(QString::fromLatin1(status), {a});
    curation.trash({a});
    for (const char *status : {"queued", "generating"}) {
        const GenerationJob *job = addJob(QString::fromLatin1(status), {b});
        // The refusal comes out of the task, so the waiting has to happen inside the operation.
        EXPECT_EQ(refusal([&] {
            waited(curation.trash({c, b}));
        }),
            "One of these assets is a reference in an active generation. Wait for it to finish.");
        // The call is refused as a whole: c is no reference, but it stays because b is one.
        EXPECT_FALSE(asset(c).deletedAt);
        // Ends this job, so that the next round is refused for its own status.
        store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, u"completed"_s); });
    }
}

TEST_F(CurationTest, RestoringAsksOnlyWhenSomethingHoldsTheItems)
{
    // A sheet that is in the trash itself doesn't hold its items, so the first restoring below
    // needs no question.
    store.library()->edit([&](Edit &edit) { edit.set(addSheet({a, b}), &ContactSheet::deletedAt, Date::now()); });
    curation.trash({a, b, c});
    curation.askRestore({a});
    EXPECT_FALSE(asset(a).deletedAt);

    addReference({b});
    addSheet({b, c});
    curation.askRestore({b, a});
    // Now a reference and a sheet hold b. Nothing holds a, but the question is about both ids, in
    // the order given.
    EXPECT_EQ(curation.restoreQuestion(), QList<QUuid>({b, a}));
    EXPECT_TRUE(asset(b).deletedAt);
    const auto holders = curation.holders({b});
    ASSERT_TRUE(holders);
    EXPECT_EQ(holders->references, 1);
    // The sheet in the trash also has b and isn't counted.
    EXPECT_EQ(holders->sheets, 1);
}

TEST_F(CurationTest, RestoringToTheGalleryOnlyTakesTheItemsOffSheetsAndReferences)
{
    // A batch that made a and b.
    GenerationRequest request;
    request.comparisonID = QUuid::createUuid();
    const GenerationJob *job = insert(GenerationJob(std::nullopt, request));
    for (const QUuid &id : {a, b}) {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = id;
        generation.jobID = job->id;
        generation.parametersJSON = u"{}"_s;
        insert(generation);
    }
    // The comparison id is the same as in the request of the job, which makes this the sheet of
    // that batch.
    const ContactSheet *batch = addSheet({a, c}, request.comparisonID);
    const ContactSheet *pair = addSheet({a, b});
    const ContactSheet *others = addSheet({b, c});
    const SavedReference *several = addReference({b, a, c});
    // The id is kept and not the pointer, since this record is gone after the restoring.
    const QUuid only = addReference({a})->id;
    curation.trash({a});

    curation.restore({a}, Curation::RestoreTo::gallery);
    EXPECT_FALSE(asset(a).deletedAt);
    EXPECT_EQ(batch->assetIDs, QList<QUuid>({c}));
    // The batch made a, so its sheet records that a was taken off. The pair has no batch and
    // records nothing.
    EXPECT_EQ(batch->excludedAssetIDs, QList<QUuid>({a}));
    EXPECT_FALSE(batch->deletedAt);
    EXPECT_EQ(pair->assetIDs, QList<QUuid>({b}));
    EXPECT_TRUE(pair->excludedAssetIDs.isEmpty());
    // Both sheets are down to one item, but the one of a batch stays and the pair goes into the
    // trash.
    EXPECT_TRUE(pair->deletedAt);
    EXPECT_EQ(others->assetIDs, QList<QUuid>({b, c}));
    EXPECT_EQ(several->assetIDs, QList<QUuid>({b, c}));
    // A reference whose last item is taken off is removed and not kept empty.
    EXPECT_EQ(store.tables().savedReferences.record(only), nullptr);
    EXPECT_EQ(undoSteps().last(), u"Restore"_s);

    curation.trash({b});
    curation.restore({b}, Curation::RestoreTo::everywhere);
    // Restoring everywhere leaves the sheets as they were, so b is back in its old place.
    EXPECT_EQ(others->assetIDs, QList<QUuid>({b, c}));
    EXPECT_FALSE(asset(b).deletedAt);
}
