/*
 * Sets up the history view for pictures of its main states: empty, mixed, long prompt, searching
 * and nothing found. A function opens a library in the session, writes any further jobs straight
 * into the store, switches to the history and returns the window to be shown. The table at the end
 * ties these functions to the names of the screens.
 */
#include "support/shots/screens.h"

#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "support/shots/items.h"

namespace {

void showHistory(Session &session, const QString &search = {})
{
    session.services().state.setMode({WorkspaceMode::activity});
    session.root().search()->setText(search);
}

QQuickWindow *empty(Session &session)
{
    QQuickWindow *window = newLibrary(session);
    showHistory(session);
    return window;
}

// Jobs in every state, which are only rows, above those of the sample library.
template<int width>
QQuickWindow *states(Session &session)
{
    QQuickWindow *window = library(session);
    window->resize(width, window->height());
    LibraryStore &store = session.services().store;
    const QString prompt = "A lighthouse keeper reading by lamplight, heavy fog, muted greens";
    const QList<QUuid> pictures{
        addItem(session, SampleItem::landscape), addItem(session, SampleItem::portrait), addItem(session, SampleItem::large)};
    QUuid kept;
    store.requireLibrary().edit([&](Edit &edit) {
        // Each add moves this 600 seconds further back, so the first job is 660 seconds old and
        // the next 1260, and the order of the calls is the order of the rows from the top.
        Date made = Date::now() + -60.;
        const auto add = [&](const GenerationRequest &request, QLatin1String status, const QString &detail,
                             const std::optional<QString> &error = {}, RemoteState state = RemoteState::ended) {
            GenerationJob job(std::nullopt, request);
            job.createdAt = made = made + -600.;
            job.remoteStateRaw = rawText(state);
            const GenerationJob *row = edit.insert(job);
            setStatus(edit, row, status, detail, error);
            return row;
        };
        add({.prompt = prompt}, JobStatus::generating, "Generating…");
        add({.provider = ProviderID::credits, .model = builtIn().nanoBanana2.id, .prompt = "From above"}, JobStatus::failed, {},
            "Provider error 422: The content could not be processed because it contained material flagged by a content checker.");
        const GenerationRequest three{
            .provider = ProviderID::credits, .prompt = "A fox asleep in a greenhouse", .comparisonID = QUuid::createUuid()};
        const GenerationJob *done = add(three, JobStatus::completed, "Completed");
        // All three pictures belong to the one job, so its costs add up to 12 credits and $0.12.
        for (const QUuid &picture : pictures) {
            Generation generation(picture, *done, three, nullptr, 12, {});
            generation.recordCost({.perImageUSD = 0.04, .credits = 4});
            edit.insert(generation);
        }
        // The id leaves the edit through kept, because keepResult is called after the edit has
        // ended.
        kept = add({.provider = ProviderID::credits, .prompt = prompt}, JobStatus::cancelled,
            "Cancelled here, but the model had already finished the work, so it was charged.", {}, RemoteState::paid)
                   ->id;
    });
    keepResult(session, kept);
    showHistory(session);
    return window;
}

QQuickWindow *longPrompt(Session &session)
{
    QQuickWindow *window = library(session);
    const QString sentence = "A lighthouse keeper reading by lamplight, heavy fog, muted greens, shot on 35mm film. ";
    session.services().store.requireLibrary().edit([&](Edit &edit) {
        // The 300 letters without a space cannot wrap at a word, and they also give the search
        // below something to find this job by.
        GenerationJob job(std::nullopt, {.prompt = sentence.repeated(12) + QString(300, u'a')});
        setStatus(edit, edit.insert(job), JobStatus::failed, {}, "It took too long. Try again, or choose another model.");
    });
    showHistory(session, "aaaa"); // so that there is one such button
    // The click has to wait until the completed rows of the sample library are filtered out, or
    // there could be several buttons of that name.
    WindowDriver(*window).vanishes("Completed");
    WindowDriver(*window).click("Request Details");
    return window;
}

QQuickWindow *searching(Session &session)
{
    QQuickWindow *window = library(session);
    // Both words have to match, and they may do so in different fields, such as fox in a prompt
    // and completed in a status.
    showHistory(session, "fox completed");
    WindowDriver(*window).item("Completed");
    return window;
}

QQuickWindow *nothingFound(Session &session)
{
    QQuickWindow *window = library(session);
    showHistory(session, "no such words");
    WindowDriver(*window).item("Nothing in your history matches");
    return window;
}

// The two widths are separate instances of one template, as an entry takes a function without a
// width.
const Screens screens("history",
    {
        {"history-empty", empty},
        {"history-states", states<1400>},
        {"history-narrow", states<900>},
        {"history-long-prompt", longPrompt},
        {"history-searching", searching},
        {"history-nothing-found", nothingFound},
    });

} // namespace
