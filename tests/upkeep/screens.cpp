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

QQuickWindow *backup(Session &session)
{
    library(session);
    // A real one would be over before its picture is taken.
    for (QObject *each : session.window()->findChildren<QObject *>()) {
        if (QByteArray(each->metaObject()->className()).startsWith("BackupView"))
            QMetaObject::invokeMethod(each, "open");
    }
    return session.window();
}

const Screens screens("upkeep",
    {
        {"backup", backup},
        {"settings-folders", watchedFolders},
        {"settings-folders-none", noWatchedFolders},
    });

} // namespace
