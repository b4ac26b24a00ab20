#include "support/shots/screens.h"

#include "support/media_files.h"

#include <QDir>

namespace {

QQuickWindow *noWatchedFolders(Session &session)
{
    WindowDriver(*library(session)).click(u"Settings"_s);
    WindowDriver(*windowTitled("Settings")).click(u"Watched Folders"_s);
    return windowTitled("Settings");
}

QQuickWindow *watchedFolders(Session &session)
{
    const WindowDriver hand(*noWatchedFolders(session));
    const QDir home = QDir::home();
    for (const char *name : {"Downloads", "ComfyUI/output", "Shared disk/renders for the film"}) {
        home.mkpath(QLatin1String(name));
        hand.click(u"Add Folder…"_s);
        session.services().files.answer({QUrl::fromLocalFile(home.filePath(QLatin1String(name)))});
    }
    makePicture(home.filePath(u"Downloads/a.png"_s));
    QDir(home.filePath(u"Shared disk"_s)).removeRecursively();
    hand.item(u"Not available"_s);
    hand.item(u"Imported 1 new file from Downloads"_s);
    return windowTitled("Settings");
}

void openBackup(const QQuickItem &within)
{
    for (const QQuickItem *each : within.childItems()) {
        auto *loaded = each->property("item").value<QObject *>();
        if (loaded && QByteArray(loaded->metaObject()->className()).startsWith("BackupView"))
            QMetaObject::invokeMethod(loaded, "open");
        openBackup(*each);
    }
}

QQuickWindow *backup(Session &session)
{
    library(session);
    openBackup(*session.window()->contentItem()); // a real one would be over before its picture is taken
    return session.window();
}

const Screens screens("upkeep",
    {
        {"backup", backup},
        {"settings-folders", watchedFolders},
        {"settings-folders-none", noWatchedFolders},
    });

} // namespace
