/*
 * Tests the view model of an open contact sheet against a workspace with a library of its own. The
 * fixture writes items, jobs and generations straight into the store, opens a sheet through the
 * workspace state and reads the cells back from the list model as a line of text. Jobs move on
 * only when a test calls finish() or set(), so each step between waiting and done can be looked
 * at. The last tests check the card of a single item and a library whose generation rows have been
 * deleted.
 */
#include "base/database.h"
#include "comparison/contact_sheets.h"
#include "jobs/job_record.h"
#include "jobs/studio.h"
#include "model/generation_cost.h"
#include "store/curation.h"
#include "store/saved_sheets.h"
#include "store/store_test.h"
#include "support/queue_provider.h"
#include "workspace/schema_migration.h"

#include <QSignalSpy>

namespace {

// Jobs are only rows here, so nothing happens to them by itself.
class ContactSheetWorkspace : public testing::Test {
protected:
    // Waits until the workspace is open, because the tests insert records right away and
    // requireLibrary() needs a library.
    ContactSheetWorkspace() { waited(services.workspaces.openWorkspace(folder.filePath("Pelora"))); }

    // Every call is an edit of its own. What comes back is the record in the store and not the
    // argument, so tests can use its ID.
    template<class Record>
    const Record *insert(const Record &record)
    {
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(record); });
    }
    QUuid addItem(const QString &name, MediaType type = MediaType::image)
    {
        Asset asset(std::nullopt, type, "Inbox/generated/" + name, name, {});
        asset.width = 1024;
        asset.height = 1024;
        return insert(asset)->id;
    }
    // The order decides where the job stands among the others, and the count how many cells wait
    // for its outputs.
    QUuid addJob(const QUuid &comparisonID, qint64 order, qint64 count = 1)
    {
        GenerationJob job(
            std::nullopt, {.prompt = "A fox", .count = count, .comparisonID = comparisonID, .comparisonOrder = order});
        job.status = JobStatus::generating;
        return insert(job)->id;
    }
    // Adds an item and the generation that links it to the job, but leaves the job's status alone.
    // A job that wanted two outputs therefore still waits for the second until set() ends it.
    QUuid finish(const QUuid &jobID, const QString &name)
    {
        const GenerationJob &job = *store.tables().jobs.record(jobID);
        const QUuid id = addItem(name);
        insert(Generation(id, job, *requestOf(store.requireLibrary(), job), nullptr, 1, {}));
        return id;
    }
    void set(const QUuid &jobID, QLatin1String status, const QString &detail = {})
    {
        store.requireLibrary().edit([&](Edit &edit) { setStatus(edit, store.tables().jobs.record(jobID), status, detail); });
    }
    void open(ContactSheetSource::Kind kind, const QList<QUuid> &ids) { services.state.openContactSheet({kind, ids}); }

    // Names of files, and dots for what is still to come.
    std::string cells() const
    {
        QStringList names;
        for (int row = 0; row < list.rowCount(); ++row) {
            // A waiting cell has no item, so the look-up finds nothing and the cell becomes a dot.
            const Asset *asset = store.tables().assets.record(list.index(row, 0).data(ContactSheetCells::AssetID).toUuid());
            names.append(asset ? asset->filename() : u"."_s);
        }
        return names.join(u' ').toStdString();
    }
    std::string text(const char *property) const { return view.property(property).toString().toStdString(); }

    // The order of these members matters: the later ones are built from the earlier ones or refer
    // into them, and they are destroyed in reverse, so the folder goes last.
    const WorkspaceFolder folder;
    QueueProvider provider;
    Studio studio{folder.filePath(QString()), provider.hosts(), {}};
    Services &services = studio.services;
    LibraryStore &store = studio.store;
    Gallery gallery{services.shell, studio.payment.billing(), studio.jobs};
    ContactSheets sheets{services.shell, studio.payment.billing(), gallery, studio.jobs};
    ContactSheetWorkspaceViewModel &view = *sheets.sheet();
    QAbstractItemModel &list = *view.cells();
};

} // namespace

TEST_F(ContactSheetWorkspace, ResultsTakeThePlacesOfTheirJobs)
{
    const QUuid comparison = QUuid::createUuid();
    // The job with the order 1 is inserted before the one with the order 0, so the cells below
    // show that the order counts and not the time of insertion.
    const QUuid second = addJob(comparison, 1);
    const QUuid first = addJob(comparison, 0, 2);
    const ContactSheet *sheet = insert(ContactSheet({}, "A fox", comparison, {addItem("added")}, Date::now()));
    open(ContactSheetSource::saved, {sheet->id});
    // Two places belong to the first job, one to the second, and the item added by hand follows
    // them.
    EXPECT_EQ(cells(), ". . . added");
    EXPECT_EQ(text("counts"), "1 items · 0/2 models complete");
    EXPECT_EQ(text("title"), "");
    EXPECT_EQ(text("prompt"), "A fox");
    EXPECT_TRUE(view.property("running").toBool());

    // The spies are set up after the sheet is open, so they count only what the next change of
    // status causes.
    QSignalSpy moved(&list, &QAbstractItemModel::layoutChanged), edited(&list, &QAbstractItemModel::dataChanged);
    set(first, JobStatus::generating, "Queued at fal.ai");
    // A new detail for a job that still generates changes no cell, so the list must stay quiet.
    EXPECT_EQ(moved.count() + edited.count(), 0);

    // Persistent indexes follow their rows through changes, which tells a cell that stayed from
    // one that was exchanged for another.
    const QPersistentModelIndex waiting(list.index(1, 0)), replaced(list.index(0, 0)), added(list.index(3, 0));
    finish(first, "f1");
    EXPECT_EQ(cells(), "f1 . . added");
    EXPECT_EQ(waiting.row(), 1);
    // The result is a new row in the place of the waiting one, so the index of the old row is lost
    // while its neighbour keeps row 1.
    EXPECT_FALSE(replaced.isValid());
    set(first, JobStatus::completed);
    // The job is completed with one output of two, so its second place goes and the added item
    // moves from row 3 to row 2.
    EXPECT_EQ(cells(), "f1 . added");
    EXPECT_EQ(added.row(), 2);
    set(second, JobStatus::failed);
    // A failed job, unlike a completed one, keeps its empty place.
    EXPECT_EQ(cells(), "f1 . added");
    EXPECT_EQ(text("counts"), "2 items · 1/2 models complete");
    EXPECT_FALSE(view.property("running").toBool());

    services.savedSheets.renameContactSheet(sheet->id, "Foxes");
    EXPECT_EQ(text("title"), "Foxes");
}

TEST_F(ContactSheetWorkspace, WhatIsTakenOffStaysInTheLibraryAndTheTrashKeepsItsPlace)
{
    const QUuid a = addItem("a"), b = addItem("b"), c = addItem("c"), d = addItem("d");
    // Both rounds use the same items, so b has to be restored at the end of a round. Taking a off
    // a sheet doesn't trash it, so it is there for the second round too.
    for (const bool saved : {true, false}) {
        if (saved)
            open(ContactSheetSource::saved, {services.savedSheets.createContactSheet({a, b, c}, {}).id});
        else
            open(ContactSheetSource::assets, {a, b, c});
        services.curation.trash({b});
        EXPECT_EQ(cells(), "a c");
        view.inspect(a);
        // The item is inspected just before, so removing it must also clear the selection and the
        // inspector.
        view.remove(a);
        EXPECT_TRUE(services.state.selection().isEmpty() && !services.state.inspectedID());
        // The signal stands for a choice made by the user. It names everything that is to be
        // ticked, so d joins the sheet and c stays.
        Q_EMIT view.chooser()->tickedByUser({c, d});
        EXPECT_EQ(cells(), "c d");
        services.curation.restore({b}, Curation::RestoreTo::everywhere);
        // Only the number of cells is compared: b is back beside c and d, wherever it stands.
        EXPECT_EQ(QByteArray::fromStdString(cells()).split(' ').size(), 3);
        EXPECT_FALSE(store.tables().assets.record(a)->deletedAt);
        // Only the sheet that isn't saved remembers what was taken off it.
        EXPECT_EQ(view.property("hasRemoved").toBool(), !saved);
    }
    // The unsaved sheet of the second round is still open. It goes back to what it was opened
    // with, so a returns and d, which was added, is gone.
    view.restoreRemoved();
    EXPECT_EQ(cells(), "a b c");
}

TEST_F(ContactSheetWorkspace, ChangesToWhatIsNotKeptLastUntilAnotherSheetOpens)
{
    const QUuid a = addItem("a"), b = addItem("b"), c = addItem("c");
    open(ContactSheetSource::assets, {a, b, c});
    view.remove(a);
    // Visiting one item and changing the filter on the way doesn't end the sheet: the return mode
    // leads back to it with a still missing.
    services.state.openAsset(b, {b, c});
    services.state.setFilter({.location = Place::all});
    services.state.setMode(services.state.assetReturnMode());
    EXPECT_EQ(cells(), "b c");
    open(ContactSheetSource::assets, {a, b, c});
    EXPECT_EQ(cells(), "a b c") << "from another place it is another sheet";
    view.remove(a);
    // Now the place is the same as at the last opening, so the same items in the same order are
    // the same sheet and a stays off.
    open(ContactSheetSource::assets, {a, b, c});
    EXPECT_EQ(cells(), "b c");
    // The same items in another order count as another sheet, so nothing is missing.
    open(ContactSheetSource::assets, {c, b, a});
    EXPECT_EQ(cells(), "c b a");
}

TEST_F(ContactSheetWorkspace, StepsAmongItsItemsByKeyboardAndFullSize)
{
    const QUuid comparison = QUuid::createUuid();
    addJob(comparison, 0);
    const QUuid second = addJob(comparison, 1);
    const QUuid a = finish(second, "a"), b = addItem("b");
    insert(ContactSheet({}, "Foxes", comparison, {b}, Date::now()));
    open(ContactSheetSource::batch, {comparison});
    ASSERT_EQ(cells(), ". a b");

    const WorkspaceState &state = services.state;
    // Nothing is inspected yet, and the first cell is only a waiting job, so the step to the right
    // ends on a.
    EXPECT_TRUE(view.press(Qt::Key_Right, 2, false));
    EXPECT_EQ(state.inspectedID(), a);
    view.press(Qt::Key_Left, 2, false); // there is only a job
    EXPECT_EQ(state.inspectedID(), a);
    // With true as the last argument Return opens nothing; with false, below, it opens the
    // inspected item.
    view.press(Qt::Key_Return, 2, true);
    EXPECT_EQ(state.mode().kind, WorkspaceMode::contactSheet);
    view.press(Qt::Key_Return, 2, false);
    EXPECT_EQ(state.mode().id, a);
    // The sequence for stepping at full size leaves out the waiting job.
    EXPECT_EQ(state.assetSequence(), QList({a, b}));
    EXPECT_EQ(state.assetReturnMode().sheet.ids, QList{comparison});
}

TEST_F(ContactSheetWorkspace, ClipsRestWheneverASheetIsEntered)
{
    const QUuid clip = addItem("clip", MediaType::video), sound = addItem("sound", MediaType::audio);
    open(ContactSheetSource::assets, {clip, sound});
    EXPECT_TRUE(view.hasClips());
    // Reads the first row, which is the clip as long as it is on the sheet.
    const auto plays = [&] { return list.index(0, 0).data(ContactSheetCells::Playing).toBool(); };
    view.togglePlaying(clip);
    view.setPlayAll(true);
    EXPECT_TRUE(plays());
    // Opening the item leaves the sheet, which ends both its own playing and Play All. Coming back
    // must not start them again.
    view.open(clip);
    EXPECT_FALSE(plays() || view.playAll());
    services.state.setMode(services.state.assetReturnMode());
    EXPECT_FALSE(plays());
    view.remove(clip);
    // The sound is still on the sheet, so a sound alone doesn't count as a clip here.
    EXPECT_FALSE(view.hasClips());
}

TEST_F(ContactSheetWorkspace, CardsTellHowAnItemWasMade)
{
    // Looks the record up again at each call, so a generation inserted between two calls shows in
    // the next card.
    const auto card = [this](const QUuid &id) { return ComparedAsset(services.shell, *store.tables().assets.record(id), true); };
    const QUuid imported = addItem("photo.jpg");
    EXPECT_EQ(card(imported).title, "Imported media");
    EXPECT_EQ(card(imported).prompt, "photo.jpg");
    EXPECT_EQ(card(imported).status, "Draft");
    EXPECT_EQ(card(imported).pixels, "1024 × 1024");

    // This job is never inserted; it serves only to build the generations below.
    const GenerationJob job(std::nullopt, {.provider = ProviderID::credits, .prompt = "A fox"});
    GenerationRequest request{.provider = ProviderID::credits, .prompt = "A fox"};
    const QUuid made = addItem("fox.png"), turned = addItem("fox-left.png");
    Generation paid(made, job, request, nullptr, 1, {});
    // The note has the plural for a single credit on purpose of the check below, where the card
    // shows it as "1 Pelora Credit."
    paid.recordCost({.perImageUSD = 0.01, .basis = "peloraCredits", .note = "Paid with 1 Pelora Credits.", .credits = 1});
    insert(paid);
    EXPECT_EQ(card(made).title, "FLUX.1 Schnell");
    EXPECT_EQ(card(made).payer, "Pelora Credits");
    EXPECT_EQ(card(made).cost, "1 credit ($0.01)");
    EXPECT_EQ(card(made).costNote, "Paid with 1 Pelora Credit.");

    // The shot becomes the title of the card in place of the model's name.
    request.shot = "From the left";
    Generation angle(turned, job, request, nullptr, 1, {});
    // For an imported generation the payer is the provider as recorded, here a name that is no
    // ProviderID, and no cost is recorded.
    angle.status = "imported";
    angle.provider = "ComfyUI";
    insert(angle);
    EXPECT_EQ(card(turned).title, "From the left");
    EXPECT_EQ(card(turned).payer, "ComfyUI");
    EXPECT_EQ(card(turned).costNote, "No cost information was recorded.");
}

TEST_F(ContactSheetWorkspace, ShowsItemsWhoseRecordsCantBeReadNow)
{
    const QUuid comparison = QUuid::createUuid();
    finish(addJob(comparison, 0), "fox.png");
    // The rows are deleted through a second connection to the library file, so the store isn't
    // told of it. The result must still appear on the sheet.
    Database(store.requireLibrary().workspace().absolute(libraryFile), Database::Open::ToWrite).run("DELETE FROM Generation");
    open(ContactSheetSource::batch, {comparison});
    EXPECT_EQ(cells(), "fox.png");
}
