/*
 * Builds the pictures of jobs in each state, as cards in the gallery or as one job at full size. A
 * builder opens the library, writes job rows with a fixed status and text straight into the store,
 * and returns the window to be shown. No queue runs them, so a picture of a job at work holds
 * still. The table at the end gives each builder its name.
 */
#include "support/shots/screens.h"

#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "support/shots/items.h"

namespace {

// Also serves as a mark: cards() compares with it to find the failed job that gets a kept result.
const QString notLaidBack =
    "The original is gone, so the result can’t be laid into its marked areas. Save Raw Result keeps it as it came.";

// A card of every kind, at the top of the gallery. Their jobs are only rows, so nothing happens to them.
template<int tileSize>
QQuickWindow *cards(Session &session)
{
    QQuickWindow *window = library(session);
    session.root().inspector()->setVisible(false); // all cards need the room
    // The size is a template argument so that each size is a function of its own, which the table
    // at the end can name.
    session.root().gallery()->grid()->setTileSize(tileSize);
    const QUuid picture = session.root().gallery()->items().at(0).id;
    const QString prompt =
        "A lighthouse keeper reading by lamplight, heavy fog, muted greens, shot on 35mm film with visible grain";
    const QString edit = builtIn().nanoBanana2.id;
    // Each is a request with its detail line. All four get the status generating, even those that
    // say they are queued or waiting; only the text differs.
    const std::pair<GenerationRequest, QString> running[] = {
        {{.prompt = prompt, .count = 2}, "Generating…"},
        {{.model = edit, .prompt = "From above", .referenceIDs = {picture}, .shot = "Overhead"}, "Uploading reference 1 of 1…"},
        {{.model = builtIn().music.id, .prompt = "A slow waltz for piano"}, "Queued at fal.ai"},
        {{.model = builtIn().clipSound.id, .referenceIDs = {picture}, .layUnder = picture}, "Waiting to start"},
    };
    // Here the text is the error, and the detail stays empty. The second has both a long prompt, 4
    // times 105 or 420 characters, and a long error, to show how a card copes.
    const std::pair<GenerationRequest, QString> failed[] = {
        {{.provider = ProviderID::credits, .model = edit, .referenceIDs = {picture}}, notLaidBack},
        {{.prompt = (prompt + ". ").repeated(4)},
            "Provider error 422: The content could not be processed because it contained material flagged by a content checker."},
        {{.model = builtIn().music.id, .prompt = "A brass band far away"}, "The model is busy."},
    };
    QUuid kept;
    // Inside this function, edit is the open edit of the library and hides the model ID of the
    // same name above.
    session.services().store.requireLibrary().edit([&](Edit &edit) {
        // A copy of the rows, since the loop changes jobs while it walks them.
        const Rows<GenerationJob> earlier = session.services().store.tables().jobs.rows();
        for (const GenerationJob *job : earlier) {
            if (job->status == JobStatus::failed) // left by the picture before
                setStatus(edit, job, JobStatus::cancelled, {});
        }
        // Each job is dated 3 before the one added last, so the seven run from 3 to 21 before now.
        // No two share a date, and the order is that of the two lists.
        Date made = Date::now();
        const auto add = [&](const GenerationRequest &request) {
            GenerationJob job(std::nullopt, request);
            job.createdAt = made = made + -3.;
            return edit.insert(job);
        };
        for (const auto &[request, detail] : running)
            setStatus(edit, add(request), JobStatus::generating, detail);
        for (const auto &[request, problem] : failed) {
            const GenerationJob *job = add(request);
            setStatus(edit, job, JobStatus::failed, {}, problem);
            if (problem == notLaidBack)
                kept = job->id;
        }
    });
    // Has to follow the edit, which inserts the job and fills in its ID.
    keepResult(session, kept);
    WindowDriver(*window).item("Save Result");
    WindowDriver(*window).click("A slow waltz for piano");
    return window;
}

// One job at full size. It is only a row, so nothing happens to it.
QQuickWindow *full(Session &session, const GenerationRequest &request, QLatin1String status, const QString &detail,
    const std::optional<QString> &problem = {})
{
    // Row and status are written in one edit, and only the ID leaves it, to open the page with.
    const QUuid id = session.services().store.requireLibrary().edit([&](Edit &edit) {
        const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
        setStatus(edit, job, status, detail, problem);
        return job->id;
    });
    // This ID becomes the one in state.mode(), where kept() reads it back. The callers have opened
    // the library before.
    session.services().state.openGeneration(id, 1, {});
    return session.window();
}

// Shared by four of the full-size pictures, so that they differ in the state of the job and not in
// what was asked for.
GenerationRequest aboutALighthouse()
{
    return {.prompt =
                "A lighthouse keeper reading by lamplight, heavy fog, muted greens, shot on 35mm film with visible grain. "
                "His dog sleeps on the rug, and the sea is heard rather than seen. Warm light from one lamp only, deep shadows.",
        .size = "1536x1024",
        .count = 4};
}

QQuickWindow *making(Session &session)
{
    library(session);
    return full(session, aboutALighthouse(), JobStatus::generating, "Generating…");
}

QQuickWindow *editing(Session &session)
{
    library(session);
    // The sample portrait is added while the request is being built, so the one reference has a
    // real item behind it, as the text "1 of 1" says.
    const GenerationRequest request{.model = builtIn().nanoBanana2.id,
        .prompt = "Snow on the hills",
        .referenceIDs = {addItem(session, SampleItem::portrait)},
        .relationship = RelationshipType::editedFrom};
    return full(session, request, JobStatus::generating, "Uploading reference 1 of 1…");
}

QQuickWindow *composing(Session &session)
{
    library(session);
    const GenerationRequest request{.model = builtIn().music.id, .prompt = "A slow waltz for piano"};
    return full(session, request, JobStatus::generating, "Queued at fal.ai");
}

QQuickWindow *failed(Session &session)
{
    library(session);
    return full(session, aboutALighthouse(), JobStatus::failed, {},
        "Provider error 422: The content could not be processed because it contained material flagged by a content checker.");
}

QQuickWindow *kept(Session &session)
{
    library(session);
    QQuickWindow *window = full(session, aboutALighthouse(), JobStatus::failed, {}, notLaidBack);
    // Needs the job that full() has just opened. The button is looked up afterwards, because it
    // depends on the kept result.
    keepResult(session, session.services().state.mode().id);
    WindowDriver(*window).item("Save Raw Result");
    return window;
}

QQuickWindow *cancelled(Session &session)
{
    library(session);
    GenerationRequest request = aboutALighthouse();
    // Paid with credits, to agree with the detail below. That text is passed as a detail and not
    // as a problem, unlike in the failed pictures.
    request.provider = ProviderID::credits;
    return full(session, request, JobStatus::cancelled, "Cancelled. No credits were charged.");
}

// Built before main() starts, like any object at this level. An entry takes just the session, so
// variants are made by template argument, by afterClick() or by a small lambda.
const Screens screens("jobs",
    {
        {"job-cards", cards<210>},
        {"job-cards-small", cards<130>},
        {"job-cards-large", cards<310>},
        {"job-details", afterClick(cards<210>, "Show what went wrong")},
        {"job-full", making},
        {"working", [](Session &session) { return page(session, "Overlays.qml"); }},
        {"job-full-edit", editing},
        {"job-full-sound", composing},
        {"job-full-failed", failed},
        {"job-full-kept", kept},
        {"job-full-cancelled", cancelled},
    });

} // namespace
