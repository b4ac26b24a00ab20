// Emptying a full Trash in the real window with a large library. What counts is how long the window stands still: the yardstick
// is the same edit for one item.

#include "store/trash.h"

#include "app/session.h"
#include "measure.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQuickWindow>

#include <algorithm>

using Application = Timed<QGuiApplication>;

static void empty(Application &application, Services &services, int items)
{
    QList<QUuid> ids;
    // The ids are gathered before anything is moved, so that moving items doesn't disturb the walk
    // through the rows.
    for (const Asset *asset : services.store.tables().assets.rows().mid(0, items))
        ids.append(asset->id);
    services.curation.trash(ids);
    // What the move to the Trash has set off is handled here, before the times are cleared, so
    // that only the emptying is counted.
    QCoreApplication::processEvents();
    application.times.clear();
    QElapsedTimer clock;
    clock.start();
    const int deleted = waited(Trash(services.store).emptyTrash());
    // Sorted, so the last time is the longest and the 99% mark can be read by its index: of 500
    // events, the one at 495.
    std::ranges::sort(application.times);
    printf("%d items deleted in %.1f s; the window stood still for %.1f ms at most, %.1f ms in 99%% of %zu events\n", deleted,
        double(clock.elapsed()) / 1000, application.times.back(), application.times[application.times.size() * 99 / 100],
        application.times.size());
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    const bool brief = argc > 1;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {brief ? 300 : 100'000, 4});

    Session session(folders.path() + u"/settings"_s, standIns({}, {}));
    Services &services = session.services();
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    // Removes what the sample library has in its Trash, so that the first run really deletes a
    // single item.
    waited(Trash(services.store).emptyTrash());
    services.state.setFilter({.location = Place::trash});
    session.showWindow();
    WindowDriver(*session.window()).item(u"Trash is empty"_s);
    // The single item comes first, as the yardstick. The large run then takes its items from those
    // that are left.
    empty(application, services, 1);
    empty(application, services, brief ? 150 : 10'000);
    QThreadPool::globalInstance()->waitForDone();
}
