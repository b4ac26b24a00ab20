// A held arrow key in the gallery, with the inspector beside it: what the next item costs the main thread, in a small and in a
// large library.

#include "app/session.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QGuiApplication>
#include <QQuickWindow>

#include <algorithm>

// Of the main thread alone: others may keep the computer busy.
static double threadTime()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

static void print(const char *what, QList<double> times)
{
    std::ranges::sort(times);
    printf("%s: %.2f ms, at most %.2f ms\n", what, times[times.size() / 2], times.last());
}

static void hold(const QString &folder, const QString &workspace, int rounds)
{
    Session session(folder + QStringLiteral("/settings"), standIns({}, {}));
    Services &services = session.services();
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    services.state.setFilter({});
    session.showWindow();
    QThreadPool::globalInstance()->waitForDone();
    QCoreApplication::processEvents();
    printf("%lld items\n", services.store.tables().assets.rows().size());

    GalleryViewModel &grid = *session.root().gallery()->grid();
    for (const bool visible : {false, true}) {
        services.state.setInspectorVisible(visible);
        QList<double> presses, frames;
        QSet<QUuid> passed;
        for (int round = 0; round < rounds; ++round) {
            const double start = threadTime();
            grid.press(Qt::Key_Right, Qt::NoModifier, 4, true);
            presses.append(threadTime() - start);
            QCoreApplication::processEvents();
            frames.append(threadTime() - start);
            passed.insert(services.state.inspectedID().value_or(QUuid()));
        }
        print(visible ? "with the inspector, the key" : "without it, the key", presses);
        print("  until everything has followed", frames);
        printf("  %lld items passed\n", passed.size());
    }
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    for (const int items : brief ? QList{200} : QList{1000, 100'000}) {
        const QString workspace = folders.path() + QStringLiteral("/%1").arg(items);
        makeSampleLibrary(workspace, {items, 4});
        hold(folders.path(), workspace, brief ? 3 : 301);
    }
    QThreadPool::globalInstance()->waitForDone();
}
