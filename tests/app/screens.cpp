/*
 * Brings the app's windows into the states that pictures are taken of. Each function gets a
 * session, leads it there by changing the services or by clicking and typing like a user, and
 * returns the window to show. Some build on others, and the table at the end gives each its name.
 * Workspaces below the home folder may already be filled by an earlier screen, so the functions
 * that fill one with projects first look at what is there.
 */
#include "support/shots/screens.h"

#include "support/shots/items.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QCoreApplication>
#include <QDir>

namespace {

// Without the clock of a start, which on a busy computer closes it before its picture is taken.
QQuickWindow *splash(Session &session)
{
    QQuickWindow *window = session.openView(u"SplashWindow"_s);
    window->show();
    return window;
}

// The reason is handed to the page as a property, so no second Pelora has to be running.
QQuickWindow *failedStart(Session &session)
{
    return session.open(
        QUrl(u"qrc:/Pelora/App/FailedStart.qml"_s), {{u"reason"_s, u"Pelora Studio is already running, but doesn't answer."_s}});
}

QQuickWindow *welcome(Session &session)
{
    return session.window();
}

QQuickWindow *settings(Session &session)
{
    WindowDriver(*library(session)).click(u"Settings"_s);
    // Settings open in a window of their own, so a second driver is needed for the click in there.
    WindowDriver(*windowTitled("Settings")).click(u"Workspace"_s);
    return windowTitled("Settings");
}

QQuickWindow *manyProjects(Session &session)
{
    openWorkspace(session, QDir::home().filePath(u"A workspace with a rather long name"_s));
    Services &services = session.services();
    // Counts from the projects that exist, so opening the workspace again adds only what is
    // missing from 200.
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
    // The function does nothing; it is there for what it captures. The running import lasts as
    // long as the connection holds it, which is until the window is destroyed.
    QObject::connect(session.window(), &QObject::destroyed, [running = store.begin(LibraryStore::Work::Import)] {});
    store.setImportDetail(u"Importing 3 · Evening over the hills.png"_s);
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
    // The list of archived projects is opened first, so that the project has a row there to click.
    hand.click(u"Archived"_s);
    hand.click(name, Qt::RightButton);
    return session.window();
}

// What Tab and the other keys lead to is marked.
QQuickWindow *openPictureByKey(Session &session)
{
    QQuickWindow *window = library(session);
    const Rows<Asset> &assets = session.services().store.tables().assets.rows();
    const auto picture = std::ranges::find(assets, MediaType::image, &Asset::type);
    // The picture is given as the only one to leaf through, hence the "1 of 1" that is looked for
    // next. Finding it makes sure that the picture's page is there before keys are sent.
    session.services().state.openAsset((*picture)->id, {(*picture)->id});
    const WindowDriver hand(*window);
    hand.item(u"1 of 1"_s);
    // Forward and back again: the focus ends where it began, but was put there by a key.
    hand.key(Qt::Key_Tab);
    hand.key(Qt::Key_Backtab);
    return window;
}

QQuickWindow *archivedByKey(Session &session)
{
    QQuickWindow *window = library(session);
    const WindowDriver hand(*window);
    hand.click(u"Archived"_s);
    // The click before this gave no keyboard focus that would be marked. The reason makes Qt treat
    // the focus as if Tab had brought it, and the Tab after it moves on from there.
    hand.item(u"Archived"_s).forceActiveFocus(Qt::TabFocusReason);
    hand.key(Qt::Key_Tab);
    return window;
}

QQuickWindow *menuByKey(Session &session)
{
    QQuickWindow *window = library(session);
    WindowDriver(*window).key(Qt::Key_F, Qt::AltModifier);
    return window;
}

// What a session of the "project" screens talks to. The server is made at the first call and
// shared by the later ones; as a child of the application it is deleted along with it.
Outside signedIn()
{
    struct Server : QObject {
        using QObject::QObject;
        StandInGateway gateway;
    };
    static auto *const server = new Server(QCoreApplication::instance()); // outlives the window that asks it
    return standIns({}, server->gateway.address());
}

// Nowhere has the head of the window more to hold.
template<int width>
QQuickWindow *project(Session &session)
{
    // The width is a template argument because the table takes plain functions of a session. The
    // account is refreshed before the picture, so that the head of the window has it to show.
    library(session)->resize(width, 800);
    waited(session.root().payment()->account().refresh());
    WindowDriver(*session.window()).click(u"Harbour film"_s);
    return session.window();
}

// Names that are written from right to left, wherever the window shows one.
QQuickWindow *arabicNames(Session &session)
{
    openWorkspace(session, QDir::home().filePath(u"Arabic"_s));
    Services &services = session.services();
    const Tables &tables = services.store.tables();
    // Three screens come through here, and the workspace may be there from an earlier one. Filling
    // it again would double its contents.
    if (tables.projects.rows().isEmpty()) {
        const QUuid project = services.projects.createProject(u"فيلم الميناء"_s);
        const QUuid clip = addItem(session, SampleItem::clip);
        const QUuid picture = addItem(session, SampleItem::landscape);
        waited(services.projects.renameItem(clip, u"ערב מעל הגבעות"_s));
        waited(services.projects.renameItem(picture, u"مساء فوق التلال"_s));
        waited(services.projects.moveItems({clip, picture}, project));
        services.savedReferences.saveReference(
            {.name = u"أحمد"_s, .kind = u"Character"_s, .assetIDs = {picture}, .subject = u"a man with a lamp"_s});
    }
    // Read from the saved reference and not kept from above, since that block is skipped when the
    // workspace is already filled.
    const QUuid picture = tables.savedReferences.rows().first()->assetIDs.first();
    ComposerState &composer = session.root().composer()->state();
    // The picture has to be among the request's references before it can be given a name there.
    composer.edit([&](GenerationRequest &request) { request.referenceIDs = {picture}; });
    composer.renameReference(picture, u"أحمد"_s, u"Character"_s);
    session.root().pages()->changeLocation(tables.projects.rows().first()->id);
    // arabicPicture() takes its picture from this selection, so exactly this one has to be
    // selected at the end.
    services.state.select({picture}, picture);
    return session.window();
}

QQuickWindow *arabicReferences(Session &session)
{
    QQuickWindow *window = arabicNames(session);
    session.services().state.setMode({WorkspaceMode::savedReferences});
    const WindowDriver hand(*window);
    // Puts the keyboard into the prompt, so that the @ typed next offers the references by name.
    hand.key(Qt::Key_L, Qt::ControlModifier);
    hand.type(u"@"_s);
    return window;
}

QQuickWindow *arabicPicture(Session &session)
{
    QQuickWindow *window = arabicNames(session);
    const QUuid id = *session.services().state.selection().begin();
    session.services().state.openAsset(id, {id});
    return window;
}

// Built when the program starts, which is all that is needed to register the screens. afterClick()
// first runs the function it is given and then clicks the text, which has to match the window's
// letter for letter, with its "…" too. A third entry, such as signedIn, gives the outside world
// that the session is started with.
const Screens screens("app",
    {
        {"splash", splash},
        {"failed-start", failedStart},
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
        {"keyboard-picture", openPictureByKey},
        {"keyboard-archived", archivedByKey},
        {"keyboard-menu", menuByKey},
        {"settings", settings},
        {"project-900", project<900>, signedIn},
        {"project-1150", project<1150>, signedIn},
        {"project-1280", project<1280>, signedIn},
        {"names-arabic", arabicNames},
        {"names-arabic-references", arabicReferences},
        {"names-arabic-picture", arabicPicture},
        {"sidebar-full", manyProjects},
        {"project-new", afterClick(library, "New Project · Ctrl+N")},
        {"project-menu", afterClick(library, "Harbour film", Qt::RightButton)},
        {"workspace-menu", afterClick(library, "About this workspace")},
    });

} // namespace
