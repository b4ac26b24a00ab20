/*
 * Brings a session into the states that are to be pictured for backup, workspace health and
 * watched folders. The functions in the table drive the session by clicks or direct calls and
 * return the window to be shown; some build on others, as `illBelow` does on `ill` and `ill` on
 * `health`. The table gives them their names, and `afterClick` adds one more click to a function
 * that is already there.
 */
#include "support/shots/screens.h"

#include "support/media_files.h"
#include "support/waited.h"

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
        // The click asks for a folder and `answer` then supplies it, so the two have to alternate,
        // one folder at a time.
        hand.click(u"Add Folder…"_s);
        session.services().files.answer({QUrl::fromLocalFile(home.filePath(QLatin1String(name)))});
    }
    makePicture(home.filePath(u"Downloads/a.png"_s));
    // Comes after all three folders have been added. Removing the parent takes `renders for the
    // film` with it, which leads to "Not available", while the picture in Downloads leads to the
    // message about the import.
    QDir(home.filePath(u"Shared disk"_s)).removeRecursively();
    hand.item(u"Not available"_s);
    hand.item(u"Imported 1 new file from Downloads"_s);
    return windowTitled("Settings");
}

void openBackup(const QQuickItem &within)
{
    for (const QQuickItem *each : within.childItems()) {
        // A `Loader` keeps its object in the property `item`; where an item has no such property,
        // the result is null. QML adds a suffix to the class name of a type written in QML, so
        // only the beginning is compared.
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

QQuickWindow *health(Session &session, const WorkspaceHealthReport &report)
{
    library(session);
    session.root().upkeep()->health()->open(report);
    WindowDriver(*session.window()).item(u"Workspace Health"_s);
    return session.window();
}

WorkspaceHealthReport healthyReport()
{
    // `illReport` changes entries 0 and 2 of `savedInfo` by position, so prompts must stay first
    // and spending third.
    return {.workspace = u"Pelora"_s,
        .itemCount = 7,
        .liveCount = 6,
        .withoutPrompts = {u"Harbour at dawn.jpg"_s},
        .withoutDetails = 1,
        .savedInfo = {{u"prompts"_s, u"Saved prompts"_s, 12}, {u"reviews"_s, u"Image reviews"_s, 3},
            {u"spending"_s, u"Additional spending records"_s, 4}, {u"draft"_s, u"Unfinished prompt"_s}}};
}

WorkspaceHealthReport illReport()
{
    WorkspaceHealthReport report = healthyReport();
    report.workspace = u"A film about the last lighthouse keeper, second version with the new ending and all stills"_s;
    report.itemCount = 12'480;
    report.liveCount = 12'031;
    const QString longName =
        u"a very long file name that another generator has made of the whole prompt, word by word, and its seed %1.png"_s;
    // The numbers 4, 8 and so on to 28 get the long name, seven of 31, and 3, 6 and so on to 30
    // are in the Trash, ten of them. With 31 files the list is one longer than the 30 that the
    // view names.
    for (int i = 1; i <= 31; ++i) {
        const QString name = i % 4 == 0 ? longName.arg(i) : u"shot-%1.png"_s.arg(i);
        report.missingFiles.append({QUuid::createUuid(), name, u"Inbox/generated/"_s + name, i % 3 == 0});
        report.withoutPrompts.append(name);
    }
    report.withoutDetails = 418;
    for (int i = 0; i < 214; ++i)
        report.recoverablePrompts.insert(QUuid::createUuid(), {});
    report.savedInfo[0].issue =
        u"The saved copy is missing from this workspace. Keep Pelora open and choose Try Saving Again to save "
        "the information that is still available."_s;
    report.savedInfo[2].issue = u"Pelora couldn’t open your spending history. Nothing has been replaced. To recover this "
                                "information, open a workspace backup that contains it."_s;
    report.savedInfo[2].unreadable = true;
    report.recoverableResults = 2;
    report.cleanupCount = 14;
    report.cleanupIssue = u"Some files may still be needed by this workspace. Pelora has kept them safe."_s;
    return report;
}

QQuickWindow *healthy(Session &session)
{
    return health(session, healthyReport());
}

QQuickWindow *ill(Session &session)
{
    return health(session, illReport());
}

QQuickWindow *checking(Session &session)
{
    const WindowDriver hand(*afterClick(library, "About this workspace")(session));
    hand.click(u"Workspace Health…"_s);
    hand.item(u"File cleanup"_s);
    // The check waits for these files until the window goes.
    const std::shared_ptr<void> files = waited(session.services().store.library()->holdFiles());
    // The empty slot is there for its capture: the connection keeps a copy of the shared pointer,
    // so the hold outlasts this function and ends when Qt drops the connection along with the
    // window.
    QObject::connect(session.window(), &QObject::destroyed, [files] {});
    // Clicked once the hold is in place, or the check could be over before the picture is taken.
    hand.click(u"Check Again"_s);
    return session.window();
}

QQuickWindow *failed(Session &session)
{
    session.root().upkeep()->health()->open(); // without a workspace
    return session.window();
}

QQuickWindow *illBelow(Session &session)
{
    const WindowDriver hand(*ill(session));
    hand.item(u"Done"_s);
    hand.key(Qt::Key_End);
    return session.window();
}

const Screens screens("upkeep",
    {
        {"backup", backup},
        {"health", healthy},
        {"health-checking", checking},
        {"health-failed", failed},
        {"health-ill", ill},
        {"health-ill-below", illBelow},
        {"health-missing", afterClick(ill, "View missing files")},
        {"health-new-file", afterClick(illBelow, "Start New File…")},
        {"settings-folders", watchedFolders},
        {"settings-folders-none", noWatchedFolders},
    });

} // namespace
