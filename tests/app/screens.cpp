#include "support/shots/screens.h"

#include "support/media_files.h"
#include "support/shots/items.h"
#include "support/waited.h"

#include <QDir>
#include <QTest>

namespace {

// Without the clock of a start, which on a busy computer closes it before its picture is taken.
QQuickWindow *splash(Session &session)
{
    QQuickWindow *window = session.openView(QStringLiteral("SplashWindow"));
    window->show();
    return window;
}

QQuickWindow *welcome(Session &session)
{
    return session.window();
}

QQuickWindow *settings(Session &session)
{
    WindowDriver(*library(session)).click(QStringLiteral("Settings"));
    WindowDriver(*windowTitled("Settings")).click(QStringLiteral("Workspace"));
    return windowTitled("Settings");
}

QQuickWindow *noWatchedFolders(Session &session)
{
    settings(session);
    WindowDriver(*windowTitled("Settings")).click(QStringLiteral("Watched Folders"));
    return windowTitled("Settings");
}

QQuickWindow *watchedFolders(Session &session)
{
    const WindowDriver hand(*noWatchedFolders(session));
    const QDir home = QDir::home();
    for (const char *name : {"Downloads", "ComfyUI/output", "Shared disk/renders for the film"}) {
        home.mkpath(QLatin1String(name));
        hand.click(QStringLiteral("Add Folder…"));
        session.services().files.answer({QUrl::fromLocalFile(home.filePath(QLatin1String(name)))});
    }
    makePicture(home.filePath(QStringLiteral("Downloads/a.png")));
    QDir(home.filePath(QStringLiteral("Shared disk"))).removeRecursively();
    hand.item(QStringLiteral("Not available"));
    hand.item(QStringLiteral("Imported 1 new file from Downloads"));
    return windowTitled("Settings");
}

QQuickWindow *manyProjects(Session &session)
{
    openWorkspace(session, QDir::home().filePath(QStringLiteral("A workspace with a rather long name")));
    Services &services = session.services();
    for (int i = services.store.tables().projects.rows().size(); i < 200; ++i) {
        const QUuid id = services.projects.createProject(i % 7 == 3
                ? QStringLiteral("The second film, scenes %1 and after, with the alternative endings").arg(i)
                : QStringLiteral("Scene %1").arg(i));
        if (i % 9 == 0)
            services.projects.archiveProject(id, true);
    }
    const WindowDriver hand(*session.window());
    hand.click(QStringLiteral("Scene 4"));
    hand.drag({QUrl::fromLocalFile(QDir::homePath())}, QStringLiteral("Scene 6"));
    return session.window();
}

// A new workspace in a place that the system clears, while files come in.
QQuickWindow *importing(Session &session)
{
    waited(session.services().workspaces.openWorkspace(QDir::home().filePath(QStringLiteral("Temporary"))));
    addItem(session, SampleItem::portrait);
    addItem(session, SampleItem::seeThrough);
    LibraryStore &store = session.services().store;
    QObject::connect(session.window(), &QObject::destroyed, [running = store.begin(LibraryStore::Work::Import)] {});
    store.setImportDetail(QStringLiteral("Importing 3 · Evening over the hills.png"));
    return session.window();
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

QQuickWindow *trash(Session &session)
{
    WindowDriver(*library(session)).click(QStringLiteral("Trash"));
    return session.window();
}

QQuickWindow *archivedMenu(Session &session)
{
    library(session);
    Services &services = session.services();
    services.projects.archiveProject(services.store.tables().projects.rows().first()->id, true);
    const QString name = services.store.tables().projects.rows().first()->name;
    const WindowDriver hand(*session.window());
    hand.click(QStringLiteral("Archived"));
    hand.click(name, Qt::RightButton);
    return session.window();
}

const Screens screens("app",
    {
        {"splash", splash},
        {"welcome", welcome},
        {"library", library},
        {"library-new", newLibrary},
        {"trash", trash},
        {"trash-question", afterClick(trash, "Empty Trash…")},
        {"project-menu-archived", archivedMenu},
        {"project-delete", afterClick(archivedMenu, "Delete Project…")},
        {"menu-edit", afterClick(welcome, "Edit")},
        {"menu-workspace", afterClick(welcome, "Workspace")},
        {"importing", importing},
        {"backup", backup},
        {"settings", settings},
        {"settings-folders", watchedFolders},
        {"settings-folders-none", noWatchedFolders},
        {"sidebar-full", manyProjects},
        {"project-new", afterClick(library, "New Project · Ctrl+N")},
        {"project-menu", afterClick(library, "Harbour film", Qt::RightButton)},
        {"workspace-menu", afterClick(library, "About this workspace")},
    });

} // namespace
