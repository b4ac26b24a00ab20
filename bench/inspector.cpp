// What the main thread has to do while the inspector is shown, in a small and in a large library: for the next item when an arrow
// key is held in the gallery, and for the progress of a job.

#include "app/session.h"
#include "measure.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QGuiApplication>
#include <QQuickWindow>

#include <algorithm>

// Takes the list by value, since sorting would otherwise change the caller's. With 301 times the
// typical one is at index 150; an empty list has none.
static void print(const char *what, QList<double> times)
{
    std::ranges::sort(times);
    printf("%s: %.2f ms, at most %.2f ms\n", what, times[times.size() / 2], times.last());
}

static void hold(const QString &folder, const QString &workspace, int rounds)
{
    Session session(folder + u"/settings"_s, standIns({}, {}));
    Services &services = session.services();
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    services.state.setFilter({});
    session.showWindow();
    QThreadPool::globalInstance()->waitForDone();
    QCoreApplication::processEvents();
    printf("%lld items\n", services.store.tables().assets.rows().size());

    GalleryViewModel &grid = *session.root().gallery()->grid();
    // The two runs take at most 602 steps together, so even the library with 1,000 items has
    // enough to pass.
    for (const bool visible : {false, true}) {
        session.root().inspector()->setVisible(visible);
        QList<double> presses, frames;
        QSet<QUuid> passed;
        for (int round = 0; round < rounds; ++round) {
            // Both times count from here: the first ends when the key press returns, the second
            // after the event pass that lets the rest of the window follow. The second therefore
            // includes the first.
            const double start = threadTime();
            grid.press(Qt::Key_Right, Qt::NoModifier, 4, true);
            presses.append(threadTime() - start);
            QCoreApplication::processEvents();
            frames.append(threadTime() - start);
            // The set shows whether the presses really moved on: 301 rounds that each reach
            // another item give 301 ids, and fewer mean that the selection stood still or came
            // back.
            passed.insert(services.state.inspectedID().value_or(QUuid()));
        }
        print(visible ? "with the inspector, the key" : "without it, the key", presses);
        print("  until everything has followed", frames);
        printf("  %lld items passed\n", passed.size());
    }

    // The sample library must contain at least one job; the same one is edited in every round
    // below.
    const GenerationJob *job = services.store.tables().jobs.rows().first();
    for (const bool all : {false, true}) {
        if (all)
            grid.press(Qt::Key_A, Qt::ControlModifier, 4);
        QList<double> steps;
        for (int round = 0; round < rounds; ++round) {
            const double start = threadTime();
            // The first run writes the even numbers 0, 2, 4 and the second the odd ones 1, 3, 5,
            // so no edit repeats a detail that is already there.
            services.store.requireLibrary().edit(
                [&](Edit &edit) { edit.set(job, &GenerationJob::detail, QString::number(2 * round + all)); });
            // What the edit leaves for later, such as drawing, is part of the cost and has to be
            // done before the time is taken.
            QCoreApplication::processEvents();
            steps.append(threadTime() - start);
        }
        print(all ? "a job's progress while everything is selected" : "a job's progress", steps);
    }
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    // The same steps in both libraries show how far the cost grows with the number of items.
    for (const int items : brief ? QList{200} : QList{1000, 100'000}) {
        const QString workspace = folders.path() + u"/%1"_s.arg(items);
        makeSampleLibrary(workspace, {items, 4});
        hold(folders.path(), workspace, brief ? 3 : 301);
    }
    // Tasks may still be running after the sessions have gone, and they should end before the
    // application does.
    QThreadPool::globalInstance()->waitForDone();
}
