#include "support/shots/screens.h"

#include "base/json.h"
#include "model/built_in_models.h"
#include "shell/app_bus.h"
#include "support/shots/items.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QDir>
#include <QRandomGenerator>

namespace {

// What several weeks of work have cost, most of it this month.
void spend(Session &session)
{
    LibraryStore &store = session.services().store;
    if (!store.tables().projects.rows().isEmpty())
        return; // an earlier picture has
    const QUuid rome = session.services().projects.createProject(u"Rome by night"_s);
    const QUuid picture = addItem(session, SampleItem::landscape), clip = addItem(session, SampleItem::clip);
    QRandomGenerator random(1);
    const Date now = Date::now();
    const QString models[] = {builtIn().nanoBanana2.id, u"fal-ai/flux/schnell"_s, u"fal-ai/bytedance/seedream/v4"_s};
    store.requireLibrary().edit([&](Edit &edit) {
        for (const auto &[item, type] : {std::pair(picture, "image"), std::pair(clip, "video")}) {
            const GenerationRequest request{
                .provider = ProviderID::credits, .model = models[0], .prompt = "A fox asleep in a greenhouse"};
            Generation generation(item, GenerationJob(std::nullopt, request), request, nullptr, 12, {});
            generation.recordCost({.perImageUSD = 0.12, .note = "Paid with 12 Pelora Credits.", .credits = 12});
            edit.insert(generation);
        }
    });
    QList<ExtraCharge> charges;
    for (int at = 0; at < 60; ++at) {
        const bool video = at % 7 == 3;
        ExtraCharge charge{.date = now + -7'000. * at * (1 + at % 5),
            .title = "A-lighthouse-keeper-" + QString::number(at) + (video ? ".mp4" : ".png"),
            .detail = "A lighthouse keeper reading by lamplight",
            .model = models[at % 3],
            .provider = at % 4 ? "fal.ai" : "Pelora Credits",
            .mediaType = video ? "video" : "image",
            .usd = video ? 1.4 : 0.02 * (1 + random.bounded(9)),
            .note = "List price."};
        if (at % 3 == 0)
            charge.projectID = rome;
        if (at % 9 == 4) {
            charge.title = "Improve Prompt with AI";
            charge.mediaType.reset();
            charge.usd = 0.01;
        } else if (at == 5) {
            charge.usd.reset();
        } else if (at == 2) {
            charge.title = lostResult;
        }
        charges.append(charge);
    }
    store.extraCharges().add(charges);
}

template<class Driver>
void openReport(Session &session, Driver drive)
{
    CostReportViewModel &view = *session.root().costReports()->view();
    view.open(Place::all);
    view.setPeriod(u"quarter"_s);
    drive(view);
}

QQuickWindow *empty(Session &session)
{
    QQuickWindow *window = newLibrary(session);
    session.root().costReports()->button()->open();
    WindowDriver(*window).item("Nothing spent in this period");
    return window;
}

template<int width, int height>
QQuickWindow *summary(Session &session)
{
    QQuickWindow *window = newLibrary(session);
    if (width)
        window->resize(width, height);
    spend(session);
    openReport(session, [](CostReportViewModel &) {});
    WindowDriver(*window).item("Spend over time");
    return window;
}

template<int width, int height>
QQuickWindow *charges(Session &session)
{
    QQuickWindow *window = summary<width, height>(session);
    WindowDriver(*window).click("Charges");
    WindowDriver(*window).vanishes("Spend over time");
    return window;
}

QQuickWindow *end(Session &session)
{
    QQuickWindow *window = summary<0, 0>(session);
    WindowDriver(*window).hover("Spend over time");
    WindowDriver(*window).click("Cost Report");
    WindowDriver(*window).key(Qt::Key_End);
    return window;
}

QQuickWindow *exportOf(Session &session, int count, MediaType type)
{
    library(session);
    QList<QUuid> ids;
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        if (asset->type() == type && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    Q_EMIT session.services().bus.exportAsked(ids);
    return session.window();
}

QQuickWindow *exportForm(Session &session)
{
    return exportOf(session, 2, MediaType::image);
}

QQuickWindow *exportClip(Session &session)
{
    return exportOf(session, 1, MediaType::video);
}

void chooseFolder(Session &session, const QString &name)
{
    WindowDriver(*session.window()).click(u"Choose Folder…"_s);
    const QString folder = QDir::home().filePath(name);
    QDir().mkpath(folder);
    session.services().files.answer({QUrl::fromLocalFile(folder)});
}

// With all that can be chosen, in the smallest window.
QQuickWindow *exportPack(Session &session)
{
    QQuickWindow *window = exportForm(session);
    const WindowDriver hand(*window);
    hand.click(u"JPEG"_s);
    hand.click(u"Resize to fit"_s);
    hand.click(u"Delivery pack"_s);
    hand.type(u"Ember & Oak"_s);
    hand.click(u"Include private prompts, notes and provenance"_s);
    chooseFolder(session, u"Documents/Clients/Ember & Oak/Deliveries of the spring campaign/Second round"_s);
    return window;
}

QQuickWindow *exportPackSmall(Session &session)
{
    QQuickWindow *window = exportPack(session);
    window->resize(window->minimumSize());
    return window;
}

// One file is missing, and may be on its way to another folder for as long as the picture takes.
QQuickWindow *exportRunning(Session &session)
{
    library(session);
    Services &services = session.services();
    static std::shared_ptr<void> held;
    held = waited(services.store.library()->holdFiles());
    const QUuid missing = addItem(session, SampleItem::missing);
    const Asset *item = services.store.tables().assets.record(missing);
    QList<QUuid> ids;
    for (const Asset *asset : services.store.tables().assets.rows().mid(0, 20)) {
        if (asset->filename() != item->filename())
            ids.append(asset->id);
    }
    Q_EMIT services.bus.exportAsked(ids + QList{missing});
    chooseFolder(session, u"Documents"_s);
    const WindowDriver hand(*session.window());
    hand.click(u"Export"_s);
    hand.item(u"Exporting %1 of %2"_s.arg(ids.size()).arg(ids.size() + 1));
    return session.window();
}

QQuickWindow *exportFailed(Session &session)
{
    QQuickWindow *window = exportForm(session);
    chooseFolder(session, u"USB stick"_s);
    QDir::home().rmdir(u"USB stick"_s);
    WindowDriver(*window).click(u"Export"_s);
    return window;
}

QQuickWindow *exportDone(Session &session)
{
    QQuickWindow *window = exportForm(session);
    chooseFolder(session, u"Documents"_s);
    const WindowDriver hand(*window);
    hand.click(u"Export"_s);
    hand.item(u"Export complete"_s);
    return window;
}

const Screens screens("reports",
    {
        {"costs-empty", empty}, {"costs-summary", summary<0, 0>}, {"costs-summary-end", end}, {"costs-charges", charges<0, 0>},
        {"costs-credits", summary<0, 0>, [] { return standIns({}, u"http://localhost:9"_s); }},
        {"costs-small", summary<1000, 660>}, {"costs-small-charges", charges<1000, 660>}, {"export", exportForm},
        {"export-clip", exportClip}, {"export-pack", exportPack}, {"export-pack-small", exportPackSmall},
        {"export-failed", exportFailed}, {"export-done", exportDone},
        {"export-running", exportRunning}, // the last: a file is missing from now on
    });

} // namespace
