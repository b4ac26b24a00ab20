#include "support/shots/screens.h"

#include "support/sample_library.h"
#include "support/shots/items.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QDir>
#include <QTest>

#include <array>

namespace {

// Pages that are no part of the application
QQuickWindow *page(Session &session, const char *file)
{
    QQuickWindow *window = session.open(QUrl(QStringLiteral("qrc:/Pelora/Shots/%1").arg(QLatin1String(file))));
    window->show();
    window->requestActivate();
    return window;
}

QQuickWindow *controls(Session &session)
{
    return page(session, "Controls.qml");
}

// The page of controls after a click on one of its buttons.
template<const char *button>
QQuickWindow *opened(Session &session)
{
    QQuickWindow *window = controls(session);
    WindowDriver(*window).click(QLatin1String(button));
    return window;
}

QQuickWindow *tip(Session &session)
{
    QQuickWindow *window = controls(session);
    WindowDriver(*window).hover(QStringLiteral("Cut Out"));
    QTest::qWait(1000);
    return window;
}

void openWorkspace(Session &session, const QString &folder)
{
    qputenv("PELORA_WORKSPACE", folder.toUtf8()); // or it would warn of the temporary folder
    waited(session.services().workspaces.restoreLastWorkspace());
    qunsetenv("PELORA_WORKSPACE");
}

// The library window with a library as it looks after a while.
QQuickWindow *library(Session &session)
{
    static const QString workspace = [] {
        const QString folder = QDir::home().filePath(QStringLiteral("Pelora"));
        makeSampleLibrary(folder);
        return folder;
    }();
    openWorkspace(session, workspace);
    session.root().library()->changeLocation(QStringLiteral("all"));
    return session.window();
}

QQuickWindow *newLibrary(Session &session)
{
    WindowDriver(*session.window()).click(QStringLiteral("Start in Pictures › Pelora"));
    WindowDriver(*session.window()).item(QStringLiteral("Inbox"));
    return session.window();
}

// The library window with one of its menus open.
template<const char *title>
QQuickWindow *menu(Session &session)
{
    WindowDriver(*session.window()).click(QLatin1String(title));
    return session.window();
}

QQuickWindow *windowTitled(const char *title)
{
    for (QWindow *window : QGuiApplication::topLevelWindows()) {
        if (window->isVisible() && window->title() == QLatin1String(title))
            return qobject_cast<QQuickWindow *>(window);
    }
    return nullptr;
}

// Without the clock of a start, which on a busy computer closes it before its picture is taken.
QQuickWindow *splash(Session &session)
{
    QQuickWindow *window = session.openView(QStringLiteral("SplashWindow"));
    window->show();
    return window;
}

QQuickWindow *settings(Session &session)
{
    WindowDriver(*library(session)).click(QStringLiteral("Settings"));
    return windowTitled("Settings");
}

// After a click on something in the window.
template<const char *name, Qt::MouseButton button = Qt::LeftButton>
QQuickWindow *clicked(Session &session)
{
    const WindowDriver hand(*library(session));
    const QQuickItem &item = hand.item(QString::fromUtf8(name));
    QCursor::setPos(session.window()->mapToGlobal(item.mapToScene({item.width() / 2, item.height() / 2}).toPoint()));
    hand.click(QString::fromUtf8(name), button);
    return session.window();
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

QQuickWindow *filters(Session &session)
{
    library(session);
    GalleryFilter filter = session.services().state.filter();
    filter.search = QStringLiteral("a fox asleep in a greenhouse at the end of a very long summer day");
    filter.type = QStringLiteral("visual");
    filter.status = QStringLiteral("approved");
    filter.minimumRating = 3;
    filter.sort = GallerySort::rating;
    session.services().state.setFilter(filter);
    WindowDriver(*session.window()).click(QStringLiteral("Filters 4"));
    return session.window();
}

constexpr char newProject[] = "New Project · Ctrl+N";
constexpr char harbour[] = "Harbour film";
constexpr char workspaceButton[] = "About this workspace";
constexpr char sortButton[] = "Sort, Newest First";
// The library window with one item full size.
template<SampleItem item>
QQuickWindow *fullSize(Session &session)
{
    library(session);
    const QUuid before = addItem(session, SampleItem::landscape);
    const QUuid id = addItem(session, item);
    session.services().state.openAsset(id, {before, id, before});
    QTest::qWait(item == SampleItem::missing ? 5000 : 1500);
    return session.window();
}

QQuickWindow *enlarged(Session &session)
{
    QQuickWindow *window = fullSize<SampleItem::large>(session);
    QTest::mouseDClick(window, Qt::LeftButton, {}, {860, 520});
    QTest::qWait(3000);
    return window;
}

template<SampleItem item>
QQuickWindow *quickLook(Session &session)
{
    library(session);
    session.root().dialogs()->showPreview(addItem(session, item));
    QTest::qWait(1500);
    return session.window();
}

QQuickWindow *rename(Session &session)
{
    library(session);
    session.root().dialogs()->askRename(addItem(session, SampleItem::landscape));
    return session.window();
}

QQuickWindow *trash(Session &session)
{
    library(session);
    session.services().state.select({addItem(session, SampleItem::landscape)}, std::nullopt);
    session.root().dialogs()->askTrash();
    return session.window();
}

QQuickWindow *restore(Session &session)
{
    library(session);
    const QUuid id = addItem(session, SampleItem::landscape);
    session.services().store.requireLibrary().edit([&](Edit &edit) {
        SavedReference reference;
        reference.id = QUuid::createUuid();
        reference.assetIDs = {id};
        edit.insert(reference);
    });
    session.services().curation.askRestore({id});
    return session.window();
}

// The gallery of a library as it looks after a while, with tiles of at least this size: some selected, one under the pointer.
template<int tileSize>
QQuickWindow *gallery(Session &session)
{
    library(session);
    session.root().gallery()->setTileSize(tileSize);
    QQuickWindow *window = session.window();
    QTest::qWait(300);
    for (const Qt::KeyboardModifiers keys : {Qt::NoModifier, Qt::ShiftModifier})
        QTest::mouseClick(window, Qt::LeftButton, keys, {keys ? 600 : 300, 400});
    QTest::mouseMove(window, {520, 230});
    return window;
}

QQuickWindow *itemMenu(Session &session)
{
    QQuickWindow *window = library(session);
    QTest::qWait(300);
    const QPoint tile(560, 240);
    QCursor::setPos(window->mapToGlobal(tile));
    QTest::mouseClick(window, Qt::RightButton, {}, tile);
    WindowDriver(*window).click(QStringLiteral("Rating"));
    return window;
}

QQuickWindow *emptyTrash(Session &session)
{
    WindowDriver(*newLibrary(session)).click(QStringLiteral("Trash"));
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
        if (QByteArray(each->metaObject()->className()).startsWith("BackupSheet"))
            QMetaObject::invokeMethod(each, "open");
    }
    return session.window();
}

constexpr char editMenu[] = "Edit";
constexpr char workspaceMenu[] = "Workspace";
constexpr char sort[] = "Sort";
constexpr char ratio[] = "16:9";
constexpr char sheet[] = "Sheet";
constexpr char alert[] = "Alert";

constexpr auto shots = std::to_array<ScreenShot>({
    {"splash", splash},
    {"welcome", [](Session &session) { return session.window(); }},
    {"library", library},
    {"library-new", newLibrary},
    {"menu-edit", menu<editMenu>},
    {"menu-workspace", menu<workspaceMenu>},
    {"gallery", gallery<210>},
    {"gallery-small", gallery<130>},
    {"gallery-large", gallery<310>},
    {"item-menu", itemMenu},
    {"trash-empty", emptyTrash},
    {"importing", importing},
    {"backup", backup},
    {"settings", settings},
    {"sidebar-full", manyProjects},
    {"project-new", clicked<newProject>},
    {"project-menu", clicked<harbour, Qt::RightButton>},
    {"workspace-menu", clicked<workspaceButton>},
    {"filters", filters},
    {"sort", clicked<sortButton>},
    {"detail-landscape", fullSize<SampleItem::landscape>},
    {"detail-portrait", fullSize<SampleItem::portrait>},
    {"detail-see-through", fullSize<SampleItem::seeThrough>},
    {"detail-large", fullSize<SampleItem::large>},
    {"detail-enlarged", enlarged},
    {"detail-clip", fullSize<SampleItem::clip>},
    {"detail-sound", fullSize<SampleItem::sound>},
    {"detail-missing", fullSize<SampleItem::missing>},
    {"quick-look", quickLook<SampleItem::portrait>},
    {"quick-look-sound", quickLook<SampleItem::sound>},
    {"rename", rename},
    {"move-to-trash", trash},
    {"restore", restore},
    {"controls", controls},
    {"controls-menu", opened<sort>},
    {"controls-chip", opened<ratio>},
    {"controls-sheet", opened<sheet>},
    {"controls-alert", opened<alert>},
    {"controls-tip", tip},
    {"working", [](Session &session) { return page(session, "Overlays.qml"); }},
});

} // namespace

std::span<const ScreenShot> screenShots()
{
    return shots;
}
