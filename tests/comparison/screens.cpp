/*
 * Sets up the pictures of contact sheets: one open sheet in several sizes and stages, and the list
 * of saved sheets in a library, in the trash, after a search and when empty. Each function gets a
 * Session, writes rows through the store or the saved sheets, moves the workspace state to the
 * view wanted and returns the window. They build on one another: the trash and the search start
 * from the list, and that starts from the prepared library. The table at the end ties a name to
 * each picture and instantiates the templates for their counts and widths.
 */
#include "support/shots/screens.h"

#include "jobs/job_record.h"
#include "model/built_in_models.h"

namespace {

// Shows the items as a sheet of loose assets, so no ContactSheet row is written. An empty list is
// allowed and gives the empty sheet.
QQuickWindow *open(Session &session, const QList<QUuid> &assetIDs)
{
    session.services().state.openContactSheet({ContactSheetSource::assets, assetIDs});
    return session.window();
}

// The newest items of a kind.
QList<QUuid> items(Session &session, MediaType type, int count)
{
    QList<QUuid> ids;
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        // Rows are taken in the order of the table, so these are the newest only while the table
        // keeps the newest first. The result is shorter than count when the library has too few,
        // and callers that index into it rely on there being enough.
        if (asset->type() == type && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    return ids;
}

// The count must be at least 2, because the second item is inspected below.
template<int count, int width>
QQuickWindow *sheet(Session &session)
{
    QQuickWindow *window = library(session);
    window->resize(width, 880);
    const QList<QUuid> ids = items(session, MediaType::image, count);
    // The sheet is saved first, since a source of the kind saved names a sheet by its ID and not
    // its items.
    session.services().state.openContactSheet(
        {ContactSheetSource::saved, {session.services().savedSheets.createContactSheet(ids, {}).id}});
    session.services().state.inspect(*session.services().store.tables().assets.record(ids[1]));
    return window;
}

QQuickWindow *empty(Session &session)
{
    library(session);
    return open(session, {});
}

QQuickWindow *clips(Session &session)
{
    library(session);
    // Up to four videos come first and one sound stands last.
    open(session, items(session, MediaType::video, 4) + items(session, MediaType::audio, 1));
    WindowDriver(*session.window()).click(u"Play All"_s);
    // The item isn't used; it is looked up because the button carries this label once the clips
    // play.
    WindowDriver(*session.window()).item(u"Pause All"_s);
    return session.window();
}

// A comparison in the middle: two models are done, one still works, one has failed. Their jobs are only rows.
template<int width>
QQuickWindow *comparison(Session &session)
{
    QQuickWindow *window = library(session);
    window->resize(width, 880);
    LibraryStore &store = session.services().store;
    const QList<QUuid> pictures = items(session, MediaType::image, 3);
    const QUuid id = QUuid::createUuid();
    const QString prompt = u"A lighthouse keeper reading by lamplight, heavy fog, muted greens, shot on 35mm film"_s;
    const std::pair<QString, QLatin1String> models[] = {{builtIn().nanoBanana2.id, JobStatus::completed},
        {u"fal-ai/flux/schnell"_s, JobStatus::generating}, {u"fal-ai/flux/dev"_s, JobStatus::failed},
        {u"fal-ai/recraft/v3/text-to-image"_s, JobStatus::completed}};
    store.requireLibrary().edit([&](Edit &edit) {
        // The order is both the job's place in the comparison and the choice of its picture. The
        // completed models have the orders 0 and 3, and 3 % 3 = 0, so both show pictures[0].
        for (int order = 0; const auto &[model, status] : models) {
            const GenerationRequest request{.model = model, .prompt = prompt, .comparisonID = id, .comparisonOrder = order};
            const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
            edit.set(job, &GenerationJob::createdAt, Date()); // other screens have the newest items in sight
            setStatus(edit, job, status, u"Generating…"_s,
                status == JobStatus::failed ? std::optional(u"Provider error 422: The content was refused."_s) : std::nullopt);
            if (status == JobStatus::completed) {
                // The result is a copy of an existing record under a new ID, so it shows a real
                // picture without a new file. With the old ID it would stand for the item already
                // in the table.
                Asset result = *store.tables().assets.record(pictures[order % 3]);
                result.id = QUuid::createUuid();
                edit.insert(result);
                edit.insert(Generation(result.id, *job, request, nullptr, 12, {}));
            }
            ++order;
        }
        // The sheet is tied to the jobs by the comparison's ID and has pictures[1] as an item
        // added by hand.
        edit.insert(ContactSheet(std::nullopt, contactSheetTitle(prompt), id, {pictures[1]}, Date::now()));
    });
    // A batch is opened by the ID of the comparison, so the ID of the sheet just inserted isn't
    // needed.
    session.services().state.openContactSheet({ContactSheetSource::batch, {id}});
    return window;
}

// The saved sheets of a library, those on top with a comparison that still runs and one that has failed.
QQuickWindow *sheets(Session &session)
{
    QQuickWindow *window = library(session);
    LibraryStore &store = session.services().store;
    store.requireLibrary().edit([&](Edit &edit) {
        for (const char *status : {"failed", "generating"}) {
            // Each round has a comparison of its own, so the failed jobs and the generating ones
            // end up on two different sheets.
            const QUuid id = QUuid::createUuid();
            const QString prompt = u"A lighthouse keeper reading by lamplight, heavy fog, muted greens, 35mm film"_s;
            for (const QString &model : {builtIn().nanoBanana2.id, u"fal-ai/flux/schnell"_s}) {
                GenerationJob job(std::nullopt, {.model = model, .prompt = prompt, .comparisonID = id});
                job.status = QString::fromLatin1(status);
                job.createdAt = {}; // other screens have the newest items in sight
                edit.insert(job);
            }
            edit.insert(ContactSheet(std::nullopt, contactSheetTitle(prompt), id, {}, Date::now()));
        }
    });
    session.services().state.setFilter({});
    session.services().state.setMode({WorkspaceMode::contactSheets});
    return window;
}

QQuickWindow *trashedSheets(Session &session)
{
    sheets(session);
    LibraryStore &store = session.services().store;
    // Taking the first three needs at least three sheets. Two come from sheets(), so the library
    // has to bring another.
    for (const ContactSheet *sheet : store.tables().contactSheets.rows().first(3))
        session.services().savedSheets.deleteContactSheet(sheet->id);
    session.services().state.setFilter({.location = Place::trash});
    return session.window();
}

// Few enough that each is in sight.
QQuickWindow *foundSheets(Session &session)
{
    sheets(session);
    // These words end the prompt used in sheets(). The prompt in comparison() has "shot on"
    // between them.
    session.services().state.setFilter({.search = u"greens, 35mm film"_s});
    return session.window();
}

QQuickWindow *noSheets(Session &session)
{
    newLibrary(session);
    session.services().state.setMode({WorkspaceMode::contactSheets});
    return session.window();
}

// Entries made with afterClick run the given function first and then click the label, so the label
// has to be in the window that function leaves behind.
const Screens screens("comparison",
    {
        {"sheet-empty", empty},
        {"sheet-2", sheet<2, 1360>},
        {"sheet-8", sheet<8, 1360>},
        {"sheet-8-narrow", sheet<8, 900>},
        {"sheet-clips", clips},
        {"sheet-comparison", comparison<1360>},
        {"sheet-comparison-narrow", comparison<900>},
        {"sheet-comparison-wide", comparison<2400>},
        {"sheet-add", afterClick(sheet<2, 1360>, "Add Media")},
        {"sheets", sheets},
        {"sheets-trash", trashedSheets},
        {"sheets-none", noSheets},
        {"sheets-rename", afterClick(foundSheets, "Rename")},
        {"sheets-delete", afterClick(trashedSheets, "Delete Permanently")},
    });

} // namespace
