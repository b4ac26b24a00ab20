/*
 * Tests the list of saved contact sheets: which place and search finds a sheet, when a sheet is
 * hidden, what its card says, and how it is renamed, deleted and restored. The helpers here write
 * records into the store, while those of the base class move the workspace to a place and read the
 * titles or cards listed there. Most comparisons use one comparison ID that jobs and sheet share,
 * so changing a job or an item must show on the card of that sheet.
 */
#include "../gallery/card_browser_test.h"
#include "comparison/sheet_browser_view_model.h"
#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "store/lookups.h"

namespace {

class SheetBrowser : public CardBrowserTest<SheetBrowserViewModel> {
protected:
    SheetBrowser()
        : CardBrowserTest(WorkspaceMode::contactSheets)
    {
    }

    template<class Record>
    const Record *insert(const Record &record)
    {
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(record); });
    }
    const GenerationJob *job(const QUuid &id) const { return store.tables().jobs.record(id); }
    const ContactSheet *sheet(const QUuid &id) const { return store.tables().contactSheets.record(id); }

    QUuid addItem() { return insert(Asset(std::nullopt, MediaType::image, u"a.png"_s, {}, {}))->id; }
    QUuid addSheet(const QString &title, const QList<QUuid> &items, std::optional<QUuid> project = {})
    {
        // The title is set in a second step because creating a sheet takes only its items and a
        // project. Without a project the sheet is listed in the Inbox.
        const QUuid id = services.savedSheets.createContactSheet(items, project).id;
        set(sheet(id), &ContactSheet::title, title);
        return id;
    }
    // A job of the comparison whose sheet is `Fox`.
    QUuid addJob(const QString &model, QLatin1String status)
    {
        // Jobs are numbered from 0 as they are added, and all belong to the one comparison. They
        // show on a card only when a sheet with that ID is inserted too.
        GenerationJob job(std::nullopt, {.model = model, .comparisonID = comparison, .comparisonOrder = order++});
        job.status = status;
        return insert(job)->id;
    }
    // The item and its generation are stored before the job becomes completed, so the job never
    // counts as done without its output.
    QUuid finish(const QUuid &jobID)
    {
        const QUuid id = addItem();
        insert(Generation(id, *job(jobID), *requestOf(store.requireLibrary(), *job(jobID)), nullptr, 1, {}));
        set(job(jobID), &GenerationJob::status, JobStatus::completed);
        return id;
    }

    // Gives one word for the card, with generating first when both flags are set.
    static std::string status(const SavedCard &card)
    {
        return card.generating ? "generating" : card.needsAttention ? "needs attention" : "";
    }

    const QUuid comparison = QUuid::createUuid();
    int order = 0;
};

} // namespace

TEST_F(SheetBrowser, EachPlaceListsItsSheets)
{
    Project project;
    project.id = QUuid::createUuid();
    project.name = u"Café"_s;
    insert(project);
    const QUuid a = addItem(), b = addItem();
    // This sheet is in the project and is then dated back by 8 × 86,400 = 691,200 seconds, eight
    // days, which keeps it out of the recent ones.
    const QUuid old = addSheet(u"Old"_s, {a, addItem()}, project.id);
    set(sheet(old), &ContactSheet::createdAt, Date::now() + -8 * 86'400.);
    const QUuid fresh = addSheet(u"New"_s, {a, b});
    set(asset(b), &Asset::favorite, true);
    EXPECT_EQ(titlesAt(Place::all), "New Old");
    EXPECT_EQ(titlesAt(Place::inbox), "New");
    EXPECT_EQ(titlesAt(project.id), "Old");
    EXPECT_EQ(titlesAt(Place::recent), "New");
    // One favourite among its items is enough: b is only on the new sheet, while a is on both.
    EXPECT_EQ(titlesAt(Place::favorites), "New");
    EXPECT_EQ(titlesAt(Place::trash), "");
    EXPECT_EQ(browser.emptyTitle(), u"No contact sheets in Trash"_s);

    // The words may match different things, here the title and the project, and é is found by a
    // plain e.
    EXPECT_EQ(titlesAt(Place::all, u"old cafe"_s), "Old");
    // The name of the place is searched as well, whatever the case of its letters.
    EXPECT_EQ(titlesAt(Place::all, u"INBOX"_s), "New");
    EXPECT_EQ(titlesAt(Place::all, u"fox"_s), "");
    EXPECT_EQ(browser.emptyTitle(), u"No matching contact sheets"_s);
    set(sheet(fresh), &ContactSheet::title, u"Foxes"_s);
    // The search for "fox" is still in force, so the new title brings the sheet into the list
    // without another look.
    EXPECT_EQ(titles(), "Foxes");

    look(Place::all);
    services.savedSheets.deleteContactSheet(fresh);
    EXPECT_EQ(titles(), "Old");
    EXPECT_EQ(titlesAt(Place::trash), "Foxes");
    browser.open(cards().first());
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::contactSheets) << "it has to be restored first";
}

TEST_F(SheetBrowser, ASheetHidesWhileTheTrashLeavesTooLittleToCompare)
{
    const QUuid a = addItem(), b = addItem();
    const QUuid chosen = addSheet(u"Chosen"_s, {a, b});
    set(asset(a), &Asset::deletedAt, Date::now());
    // One item of two is left, which is nothing to compare, so the sheet hides until the other is
    // restored.
    EXPECT_EQ(titles(), "");
    set(asset(a), &Asset::deletedAt, std::nullopt);
    EXPECT_EQ(titles(), "Chosen");
    // The same single item, but now it is the whole of the sheet's own list and nothing of it is
    // in the trash.
    services.savedSheets.setContactSheetAssets(chosen, {a});
    EXPECT_EQ(titles(), "Chosen") << "the user left one item";

    insert(ContactSheet(std::nullopt, u"Fox"_s, comparison, {}, Date::now()));
    EXPECT_EQ(titles(), "Fox Chosen") << "nothing has come yet";
    // The jobs need no model here, since only their status and results matter.
    const QUuid first = finish(addJob({}, JobStatus::generating));
    const QUuid second = addJob({}, JobStatus::generating);
    finish(second);
    set(asset(first), &Asset::deletedAt, Date::now());
    // Both jobs are completed and one of the two results is in the trash, so this sheet hides as
    // well.
    EXPECT_EQ(titles(), "Chosen");
    set(job(second), &GenerationJob::status, JobStatus::failed);
    EXPECT_EQ(titles(), "Fox Chosen") << "the failed job may be retried";
}

TEST_F(SheetBrowser, ACardFollowsItsComparison)
{
    insert(ContactSheet(std::nullopt, u"Fox"_s, comparison, {}, Date::now()));
    const QString banana = builtIn().nanoBanana2.id, other = u"fal-ai/some-model"_s;
    const QUuid one = addJob(banana, JobStatus::generating), two = addJob(other, JobStatus::queued),
                three = addJob(banana, JobStatus::queued);
    // The first model has two jobs but is named once, and the names follow the order of the jobs.
    const QString names = services.catalog.displayName(banana) + u" · "_s + services.catalog.displayName(other);
    EXPECT_EQ(cards().first().details[0], names);
    EXPECT_EQ(cards().first().details[1], u"Inbox · 0 outputs"_s);

    const QUuid made = finish(one);
    set(job(two), &GenerationJob::status, JobStatus::failed);
    // One job has failed while another is still queued; work to come outranks the failure until
    // the last job ends.
    EXPECT_EQ(status(cards().first()), "generating");
    finish(three);
    EXPECT_EQ(status(cards().first()), "needs attention");
    EXPECT_EQ(cards().first().size, u"2 outputs"_s);
    set(asset(made), &Asset::deletedAt, Date::now());
    // The trashed result no longer counts, but the models are taken from the jobs and stay the
    // same.
    EXPECT_EQ(cards().first().size, u"1 outputs"_s);
    EXPECT_EQ(cards().first().details[0], names);

    addSheet(u"Imports"_s, {addItem(), addItem()});
    // The sheet added last comes first. It has no jobs, so the card names no model.
    EXPECT_EQ(cards().first().details[0], u"Imported media"_s);
    EXPECT_EQ(status(cards().first()), "");
}

TEST_F(SheetBrowser, ADeletedSheetGoesToTheTrashAndThenForGood)
{
    addSheet(u"Foxes"_s, {addItem(), addItem()});
    // This only asks; nothing is deleted before agree() confirms with the label of the button.
    browser.askDeletion(cards().first());
    agree(u"Move to Trash"_s);
    EXPECT_EQ(titles(), "");
    look(Place::trash);
    browser.restore(cards().first());
    look(Place::all);
    EXPECT_EQ(titles(), "Foxes");

    browser.askDeletion(cards().first());
    agree(u"Move to Trash"_s);
    look(Place::trash);
    // The same call asks another question in the trash, where agreeing removes the record itself.
    browser.askDeletion(cards().first());
    agree(u"Delete Permanently"_s);
    EXPECT_TRUE(store.tables().contactSheets.rows().isEmpty());
    // Deleting for good leaves no step to undo, not even the earlier move to the trash.
    EXPECT_FALSE(services.undo.canUndoLibrary());
}

TEST_F(SheetBrowser, ARefusedNameIsToldAndCanBeMended)
{
    addSheet(u"Foxes"_s, {addItem(), addItem()});
    browser.beginRename(cards().first());
    EXPECT_FALSE(browser.rename(u" "_s));
    EXPECT_EQ(services.alerts.question().message, u"Give the contact sheet a name."_s);
    // The refusal doesn't end the renaming, so a second name is taken without beginning again. The
    // blanks around it are cut off.
    EXPECT_TRUE(browser.rename(u" Hares "_s));
    EXPECT_EQ(titles(), "Hares");
}
