/*
 * Builds the named viewer screens that show an item while a job works on it, after it has failed
 * and after it is done. Most builders put an item and a job row into the session's library, open
 * the item and hand back the window. They differ in the request, the picture's size and the status
 * they set, and the table at the end ties each builder to its name.
 */
#include "support/shots/screens.h"

#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "support/media_files.h"
#include "support/shots/items.h"

namespace {

// An item of this shape that a job works on. The job is only a row, so nothing happens to it.
QUuid workOn(Session &session, GenerationRequest request, QSize size = {1536, 1024})
{
    library(session);
    Library &library = session.services().store.requireLibrary();
    Asset asset(std::nullopt, MediaType::image, u"Inbox/Hills %1 × %2.png"_s.arg(size.width()).arg(size.height()), {}, {});
    asset.width = size.width();
    asset.height = size.height();
    // The picture is on disk before the row that names it exists, so the viewer finds a file as
    // soon as the item is opened.
    landscape(7, size).save(library.workspace().absolute(asset.localFilePath));
    request.referenceIDs = {asset.id};
    // Item and job go in with one edit, and the job already refers to the item through
    // referenceIDs. The id is returned for callers that change the job later.
    const QUuid jobID = library.edit([&](Edit &edit) {
        edit.insert(asset);
        const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
        setStatus(edit, job, JobStatus::generating, "Generating…");
        return job->id;
    });
    session.services().state.openAsset(asset.id, {asset.id});
    return jobID;
}

// Shared by several screens. workOn takes its request by value, so the reference it adds doesn't
// reach this constant.
const GenerationRequest upscale{.model = FalCatalog::upscaler().id,
    .relationship = RelationshipType::upscaledFrom,
    .options = QMap<QString, QString>{{"upscale_factor", "2"}}};

// The size is a template parameter so that each instance is a plain function of the session, which
// is what the table takes.
template<int width, int height>
QQuickWindow *upscaling(Session &session)
{
    workOn(session, upscale, {width, height});
    return session.window();
}

QQuickWindow *editingMarks(Session &session)
{
    GenerationRequest request{.model = builtIn().nanoBanana2.id, .relationship = RelationshipType::editedFrom};
    request.markup = {{0.1, 0.15, 0.3, 0.4, {}}, {0.55, 0.3, 0.3, 0.35, {}}};
    workOn(session, request);
    return session.window();
}

// The edit has failed in its place, and the prompt bar says what can be done.
QQuickWindow *keptEdit(Session &session)
{
    const QUuid jobID = workOn(session, {.model = builtIn().nanoBanana2.id, .relationship = RelationshipType::editedFrom});
    const JobRecord job{session.services().store.library(), jobID};
    // The job must be paid and failed before its result is kept, as this screen shows a result
    // that has arrived but couldn't be used.
    job.setRemoteState(RemoteState::paid);
    job.setStatus(JobStatus::failed, {},
        "The original is gone, so the result can’t be laid into its marked areas. Save Raw Result keeps it as it came.");
    keepResult(session, jobID);
    WindowDriver(*session.window()).item("Save Raw Result");
    return session.window();
}

QQuickWindow *workingOnClip(Session &session, GenerationRequest request)
{
    library(session);
    const QUuid id = addItem(session, SampleItem::clip);
    request.referenceIDs = {id};
    // The same clip is both the reference of the job and the one its sound goes under.
    request.layUnder = id;
    session.services().state.openAsset(id, {id});
    session.services().store.requireLibrary().edit(
        [&](Edit &edit) { setStatus(edit, edit.insert(GenerationJob(std::nullopt, request)), JobStatus::generating, {}); });
    return session.window();
}

QQuickWindow *scoring(Session &session)
{
    return workingOnClip(session, {.model = builtIn().clipMusic.id});
}

QQuickWindow *upscaled(Session &session)
{
    // Set before the job completes, so that an hour is in force when the note about it appears and
    // the note doesn't vanish before the picture is taken.
    session.root().arrivals()->noteTime = std::chrono::hours(1);
    const QUuid jobID = workOn(session, upscale);
    Library &library = session.services().store.requireLibrary();
    const QUuid result = addItem(session, SampleItem::large);
    // The generation ties the result to the job. It goes in with the edit that completes the job,
    // so a completed job is never seen without its result.
    library.edit([&](Edit &edit) {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = result;
        generation.jobID = jobID;
        edit.insert(generation);
        setStatus(edit, library.tables().jobs.record(jobID), JobStatus::completed, {});
    });
    // The left size is the default of workOn. Twice that would be 3072 × 2048, so the right one
    // can't have been worked out from the upscale factor.
    WindowDriver(*session.window()).item(u"1536 × 1024   →   9000 × 5000"_s);
    return session.window();
}

const Screens screens("viewer",
    {
        {"work-upscale", upscaling<1536, 1024>},
        {"work-wide", upscaling<3000, 200>},
        {"work-tall", upscaling<200, 3000>},
        {"work-marks", editingMarks},
        {"work-clip", scoring},
        {"work-kept", keptEdit},
        {"work-done", upscaled},
        {"arrivals", [](Session &session) { return page(session, "Arrivals.qml"); }},
    });

} // namespace
