#include "support/shots/screens.h"

#include "support/queue_provider.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QCoreApplication>

namespace {

QueueProvider &provider()
{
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
    provider().hold(true);
    QQuickWindow *window = writtenStoryboard(session);
    WindowDriver(*window).click(u"Plan Storyboard"_s);
    WindowDriver(*window).item(u"Planning…"_s);
    QObject::connect(window, &QObject::destroyed, [] { provider().hold(false); });
    return window;
}

QQuickWindow *refusedStoryboard(Session &session)
{
    QQuickWindow *window = writtenStoryboard(session);
    provider().refuse(QueueProvider::Step::Submit, u"User is locked. Reason: Exhausted balance."_s);
    WindowDriver(*window).click(u"Plan Storyboard"_s);
    runUntil([&] { return !session.root().storyboards()->newStoryboard()->error().isEmpty(); });
    provider().refuse(QueueProvider::Step::Submit, {});
    return window;
}

const Screens screens("storyboards",
    {
        {"storyboard-new", newStoryboard, ownKey},
        {"storyboard-written", writtenStoryboard, ownKey},
        {"storyboard-planning", planningStoryboard, ownKey},
        {"storyboard-refused", refusedStoryboard, ownKey},
    });

} // namespace
