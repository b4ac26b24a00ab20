#include "support/shots/screens.h"

#include "jobs/job_record.h"
#include "model/built_in_models.h"
#include "support/media_files.h"
#include "support/shots/items.h"
#include "support/waited.h"

#include <QDir>
#include <QTest>

namespace {

// Without the clock of a start, which on a busy computer closes it before its picture is taken.
QQuickWindow *splash(Session &session)
{
    QQuickWindow *window = session.openView(u"SplashWindow"_s);
    window->show();
    return window;
}

QQuickWindow *welcome(Session &session)
{
    return session.window();
}

QQuickWindow *settings(Session &session)
{
    WindowDriver(*library(session)).click(u"Settings"_s);
    WindowDriver(*windowTitled("Settings")).click(u"Workspace"_s);
    return windowTitled("Settings");
}

QQuickWindow *noWatchedFolders(Session &session)
{
    settings(session);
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

QQuickWindow *manyProjects(Session &session)
{
    openWorkspace(session, QDir::home().filePath(u"A workspace with a rather long name"_s));
    Services &services = session.services();
    for (int i = services.store.tables().projects.rows().size(); i < 200; ++i) {
        const QUuid id = services.projects.createProject(
            i % 7 == 3 ? u"The second film, scenes %1 and after, with the alternative endings"_s.arg(i) : u"Scene %1"_s.arg(i));
        if (i % 9 == 0)
            services.projects.archiveProject(id, true);
    }
    const WindowDriver hand(*session.window());
    hand.click(u"Scene 4"_s);
    hand.drag({QUrl::fromLocalFile(QDir::homePath())}, u"Scene 6"_s);
    return session.window();
}

// A new workspace in a place that the system clears, while files come in.
QQuickWindow *importing(Session &session)
{
    waited(session.services().workspaces.openWorkspace(QDir::home().filePath(u"Temporary"_s)));
    addItem(session, SampleItem::portrait);
    addItem(session, SampleItem::seeThrough);
    LibraryStore &store = session.services().store;
    QObject::connect(session.window(), &QObject::destroyed, [running = store.begin(LibraryStore::Work::Import)] {});
    store.setImportDetail(u"Importing 3 · Evening over the hills.png"_s);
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
    WindowDriver(*library(session)).click(u"Trash"_s);
    return session.window();
}

QQuickWindow *archivedMenu(Session &session)
{
    library(session);
    Services &services = session.services();
    services.projects.archiveProject(services.store.tables().projects.rows().first()->id, true);
    const QString name = services.store.tables().projects.rows().first()->name;
    const WindowDriver hand(*session.window());
    hand.click(u"Archived"_s);
    hand.click(name, Qt::RightButton);
    return session.window();
}

// An item of this shape that a job works on. The job is only a row, so nothing happens to it.
QUuid workOn(Session &session, GenerationRequest request, QSize size = {1536, 1024})
{
    library(session);
    Library &library = session.services().store.requireLibrary();
    Asset asset(std::nullopt, MediaType::image, u"Inbox/Hills %1 × %2.png"_s.arg(size.width()).arg(size.height()), {}, {});
    asset.width = size.width();
    asset.height = size.height();
    landscape(7, size).save(library.workspace().absolute(asset.localFilePath));
    request.referenceIDs = {asset.id};
    const QUuid jobID = library.edit([&](Edit &edit) {
        edit.insert(asset);
        const GenerationJob *job = edit.insert(GenerationJob(std::nullopt, request));
        setStatus(edit, job, JobStatus::generating, "Generating…");
        return job->id;
    });
    session.services().state.openAsset(asset.id, {asset.id});
    return jobID;
}

const GenerationRequest upscale{.model = FalCatalog::upscaler().id,
    .relationship = RelationshipType::upscaledFrom,
    .options = QMap<QString, QString>{{"upscale_factor", "2"}}};

template<int width, int height>
QQuickWindow *upscaling(Session &session)
{
    workOn(session, upscale, {width, height});
    return session.window();
}

QQuickWindow *editingMarks(Session &session)
{
    GenerationRequest request{.model = builtIn().nanoBanana2.id, .relationship = RelationshipType::editedFrom};
    request.markup = {{0.1, 0.15, 0.3, 0.4, {}}, {0.55, 0.3, 0.3, 0.35, {}}};
    workOn(session, request);
    return session.window();
}

QQuickWindow *workingOnClip(Session &session, GenerationRequest request)
{
    library(session);
    const QUuid id = addItem(session, SampleItem::clip);
    request.referenceIDs = {id};
    request.layUnder = id;
    session.services().state.openAsset(id, {id});
    session.services().store.requireLibrary().edit(
        [&](Edit &edit) { setStatus(edit, edit.insert(GenerationJob(std::nullopt, request)), JobStatus::generating, {}); });
    return session.window();
}

QQuickWindow *scoring(Session &session)
{
    return workingOnClip(session, {.model = builtIn().clipMusic.id});
}

QQuickWindow *upscaled(Session &session)
{
    session.root().arrivals()->noteTime = std::chrono::hours(1);
    const QUuid jobID = workOn(session, upscale);
    Library &library = session.services().store.requireLibrary();
    const QUuid result = addItem(session, SampleItem::large);
    library.edit([&](Edit &edit) {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = result;
        generation.jobID = jobID;
        edit.insert(generation);
        setStatus(edit, library.tables().jobs.record(jobID), JobStatus::completed, {});
    });
    WindowDriver(*session.window()).item(u"1536 × 1024   →   9000 × 5000"_s);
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
        {"work-upscale", upscaling<1536, 1024>},
        {"work-wide", upscaling<3000, 200>},
        {"work-tall", upscaling<200, 3000>},
        {"work-marks", editingMarks},
        {"work-clip", scoring},
        {"work-done", upscaled},
        {"arrivals", [](Session &session) { return page(session, "Arrivals.qml"); }},
        {"settings", settings},
        {"settings-folders", watchedFolders},
        {"settings-folders-none", noWatchedFolders},
        {"sidebar-full", manyProjects},
        {"project-new", afterClick(library, "New Project · Ctrl+N")},
        {"project-menu", afterClick(library, "Harbour film", Qt::RightButton)},
        {"workspace-menu", afterClick(library, "About this workspace")},
    });

} // namespace
