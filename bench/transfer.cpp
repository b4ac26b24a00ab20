// Copying items into another workspace. What counts is how long the window stands still meanwhile. The yardstick of the time is
// copying the same files one by one.

#include "intake/copy_to_workspace.h"
#include "intake/transfer_gathering.h"
#include "measure.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"

#include <QCoreApplication>

#include <algorithm>

using Application = Timed<QCoreApplication>;

// Returns how long the work took, in seconds.
static double follow(Application &application, const char *job, const std::function<void()> &work)
{
    // Events from before the work must not count. The work has to let at least one event run,
    // since the maximum of an empty list is undefined.
    application.times.clear();
    QElapsedTimer clock;
    clock.start();
    work();
    const double seconds = double(clock.elapsed()) / 1000;
    printf("%s: %.2f s; the window stood still for %.1f ms at most\n", job, seconds, std::ranges::max(application.times));
    return seconds;
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    Application application(argc, argv);
    const bool brief = argc > 1;
    const QString workspace = folders.path() + u"/Pelora"_s;
    const QString archive = folders.path() + u"/Archive"_s;
    makeSampleLibrary(workspace, {brief ? 300 : 100'000, 4});
    // The target has to be a workspace already, so it is made with a single item.
    makeSampleLibrary(archive, {1, 1});

    LibraryStore store;
    waited(store.openWorkspace(workspace));
    QList<QUuid> ids;
    for (const Asset *asset : store.tables().assets.rows().mid(0, brief ? 100 : 5000))
        ids.append(asset->id);
    std::optional<Transfer> transfer;
    // Waiting keeps the application handling events, whose times `follow` reads. The result is
    // kept, as it lists the files for the yardstick.
    follow(application, "gathering", [&] { transfer = waited(gatherTransfer(store.library(), ids, {}, {})); });
    const double ours = follow(application, "copying", [&] { waited(CopyToWorkspace(store).copyToWorkspace(ids, archive)); });

    QElapsedTimer clock;
    clock.start();
    const Folder yardstick(folders.path() + u"/Yardstick"_s, true);
    for (const Transfer::Item &item : std::as_const(transfer->items)) {
        // Each copy is named after its item's id, so files of the same name from different folders
        // don't collide.
        NewFile copy = yardstick.copy(transfer->workspace.absolute(item.asset.localFilePath), {});
        yardstick.place(copy, uuidText(item.asset.id));
    }
    // The ratio is the yardstick's time divided by ours: 10 s against 5 s prints 2.00, and below 1
    // the yardstick is faster.
    printf("%lld items, one by one: %.2f s, so %.2f times as fast\n", qlonglong(transfer->items.size()),
        double(clock.elapsed()) / 1000, double(clock.elapsed()) / 1000 / ours);
    QThreadPool::globalInstance()->waitForDone();
}
