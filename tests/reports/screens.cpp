#include "support/shots/screens.h"

#include "shell/app_bus.h"
#include "support/shots/items.h"
#include "support/waited.h"

#include <QDir>

namespace {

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
        {"export", exportForm}, {"export-clip", exportClip}, {"export-pack", exportPack}, {"export-pack-small", exportPackSmall},
        {"export-failed", exportFailed}, {"export-done", exportDone},
        {"export-running", exportRunning}, // the last: a file is missing from now on
    });

} // namespace
