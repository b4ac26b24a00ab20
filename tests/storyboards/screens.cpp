#include "support/shots/screens.h"

#include "support/queue_provider.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QCoreApplication>

namespace {

QueueProvider &provider()
{
    // Shared by the builders: a hold or a refusal set on it stays until someone takes it back.
    static auto *const provider = new QueueProvider(pleasantOutputs); // outlives the window that asks it
    return *provider;
}
Outside ownKey()
{
    return standIns(provider().hosts(), {});
}

QQuickWindow *newStoryboard(Session &session)
{
    QQuickWindow *window = library(session);
    session.root().storyboards()->planStoryboard();
    // The result is dropped: the look-up is there so that the window is returned only with the
    // sheet's button in it.
    WindowDriver(*window).item(u"Plan Storyboard"_s);
    return window;
}

QQuickWindow *writtenStoryboard(Session &session)
{
    QQuickWindow *window = newStoryboard(session);
    NewStoryboardViewModel &sheet = *session.root().storyboards()->newStoryboard();
    sheet.setTitle(u"The Keeper"_s);
    sheet.setScript(
        u"The last keeper of the lighthouse climbs the stairs at dusk, as he has for forty years.\n\nThe lamp doesn't light. He "
        "opens the glass, and finds a gull's nest in the works.\n\nA ship's horn sounds. He takes his lantern, holds it out "
        "into the storm, and swings it until dawn.\n\nIn the morning the ship lies safe in the harbour, and the gull is back on "
        "its eggs."_s);
    sheet.setStyle(u"watercolour, soft morning light"_s);
    return window;
}

QQuickWindow *planningStoryboard(Session &session)
{
    // Held before the click, or the plan could be finished before the button is seen to say that
    // it is planning.
    provider().hold(true);
    QQuickWindow *window = writtenStoryboard(session);
    WindowDriver(*window).click(u"Plan Storyboard"_s);
    WindowDriver(*window).item(u"Planning…"_s);
    // The hold has to last as long as the window shows the planning, so its end is tied to the
    // window's destruction.
    QObject::connect(window, &QObject::destroyed, [] { provider().hold(false); });
    return window;
}

QQuickWindow *refusedStoryboard(Session &session)
{
    QQuickWindow *window = writtenStoryboard(session);
    provider().refuse(QueueProvider::Step::Submit, u"User is locked. Reason: Exhausted balance."_s);
    WindowDriver(*window).click(u"Plan Storyboard"_s);
    runUntil([&] { return !session.root().storyboards()->newStoryboard()->error().isEmpty(); });
    // An empty text takes the refusal back. That waits until the sheet has its error, or the
    // request might still get through.
    provider().refuse(QueueProvider::Step::Submit, {});
    return window;
}

// A film in the editor, whose first shots have a still and a clip, a still that couldn't be drawn again, and a clip on its way.
template<int made, bool working>
QQuickWindow *film(Session &session)
{
    QQuickWindow *window = library(session);
    LibraryStore &store = session.services().store;
    QList<QUuid> images, clips;
    for (const Asset *asset : store.tables().assets.rows()) {
        if (!asset->deletedAt)
            (asset->type() == MediaType::video ? clips : images).append(asset->id);
    }
    // The loop above files whatever isn't video under images, so other media types are taken out
    // here.
    images.removeIf([&](const QUuid &id) { return store.tables().assets.record(id)->type() != MediaType::image; });
    Storyboard plan{.script = u"The last keeper of the lighthouse climbs the stairs at dusk."_s,
        .style = u"watercolour, soft morning light"_s};
    for (const auto &[picture, motion] : {std::pair(u"A lighthouse on a rock at dusk, seen from the sea"_s, u"Waves break"_s),
             {u"An old man with a lantern on a spiral staircase, from above, warm light on wet stone"_s, u"He climbs"_s},
             {u"A gull on its nest among brass gears behind thick glass"_s, u"The gull lifts its head"_s},
             {u"A ship in a calm harbour in the morning"_s, u"Slow push towards the ship"_s}}) {
        StoryShot shot{.id = QUuid::createUuid(), .picture = picture, .motion = motion};
        // The size is the index of the shot being built: with made = 2, shots 0 and 1 pass, while
        // 2 and 3 stay without media. If there are too few assets, value() gives a null id instead
        // of failing.
        if (plan.shots.size() < made) {
            shot.stillID = images.value(plan.shots.size());
            shot.clipID = clips.value(plan.shots.size());
        }
        plan.shots.append(shot);
    }
    ClipSequence sequence({}, u"The Keeper"_s);
    sequence.storyboardData = encodeJson(plan);
    const QUuid id = store.library()->edit([&](Edit &edit) {
        // Shot 0 gets the failed still and shot 1 the clip under way. Both jobs are built in any
        // case, but inserted only if working is set.
        for (const auto &[shot, type, status] : {std::tuple(0, RelationshipType::referenceFor, JobStatus::failed),
                 {1, RelationshipType::imageToVideo, JobStatus::generating}}) {
            GenerationRequest request{.prompt = plan.shots[shot].picture};
            request.storyShot = plan.shots[shot].id;
            request.relationship = type;
            GenerationJob job({}, request);
            job.status = status;
            job.detail = u"The model refused the prompt, since it shows a lighthouse that nobody has asked."_s;
            if (working)
                edit.insert(job);
        }
        return edit.insert(sequence)->id;
    });
    session.services().savedSequences.followShots(id);
    session.services().pages.openSequence(*store.tables().sequences.record(id));
    return window;
}

QQuickWindow *smallFilm(Session &session)
{
    QQuickWindow *window = film<2, true>(session);
    window->resize(window->minimumSize());
    return window;
}

QQuickWindow *unreadableFilm(Session &session)
{
    QQuickWindow *window = film<2, false>(session);
    LibraryStore &store = session.services().store;
    store.library()->edit([&](Edit &edit) {
        // A lone brace isn't complete JSON, so the plan can't be decoded. The film is already
        // open, which is how mode() knows its id.
        edit.set(store.tables().sequences.record(session.services().state.mode().id), &ClipSequence::storyboardData,
            std::optional<QByteArray>("{"));
    });
    return window;
}

// Each row needs a plain function of the session, so the film's variants are template arguments:
// film<4, false> asks for media on all four shots and adds no jobs.
const Screens screens("storyboards",
    {
        {"film", film<0, false>, ownKey},
        {"film-working", film<0, true>, ownKey},
        {"film-playing", film<2, true>, ownKey},
        {"film-finished", film<4, false>, ownKey},
        {"film-smallest", smallFilm, ownKey},
        {"film-unreadable", unreadableFilm, ownKey},
        {"storyboard-new", newStoryboard, ownKey},
        {"storyboard-written", writtenStoryboard, ownKey},
        {"storyboard-planning", planningStoryboard, ownKey},
        {"storyboard-refused", refusedStoryboard, ownKey},
    });

} // namespace
