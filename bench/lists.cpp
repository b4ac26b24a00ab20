// What the lists beside the gallery do with a large library while somebody types. The yardstick for a keystroke of search is
// SQL's LIKE over the same texts.

#include "store/saved_sheets.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"

#include <QElapsedTimer>
#include <QGuiApplication>

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const int items = argc > 1 ? 200 : 100'000;
    const QString workspace = folders.path() + QStringLiteral("/Pelora");
    makeSampleLibrary(workspace, {items, 4});
    LibraryStore store;
    QElapsedTimer time;
    time.start();
    waited(store.openWorkspace(workspace));
    printf("opened in %lld ms\n", time.restart());
    SavedSheets sheets(store);
    for (int i = 0; i < 5; ++i) {
        time.restart();
        const auto n = sheets.sheets(Place::all).size();
        printf("%d sheets in %.2f ms\n", int(n), time.nsecsElapsed() / 1e6);
    }
    time.restart();
    SavedSheets::backfillContactSheets(store.requireLibrary());
    printf("no backfill in %.2f ms\n", time.nsecsElapsed() / 1e6);
}
