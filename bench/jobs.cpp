// Jobs in a large library. The yardstick for the way from the provider's "completed" to the tile is the download of the picture.

#include "jobs/jobs.h"

#include "app/session.h"
#include "jobs/job_record.h"
#include "shell/services.h"
#include "support/own_folders.h"
#include "support/queue_provider.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QBuffer>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QImage>
#include <QQuickWindow>
#include <QRandomGenerator>

#include <algorithm>
#include <atomic>

// As large as a model's: 1024 by 1024, and about 2 MB.
static QByteArray grainyPicture()
{
    QImage picture(1024, 1024, QImage::Format_RGB32);
    // A fixed seed gives the same picture in every run.
    QRandomGenerator random(1);
    for (int y = 0; y < picture.height(); ++y) {
        // The mask adds up to 15 to each channel, which PNG can hardly compress. No channel
        // overflows into the next: red and green reach 1023 / 5 + 15 = 219, blue 105.
        for (int x = 0; x < picture.width(); ++x)
            picture.setPixel(x, y, qRgb(x / 5, y / 5, 90) + (random.generate() & 0x0f0f0f));
    }
    QBuffer file;
    picture.save(&file, "PNG");
    return file.data();
}

static void completedToTile(const QString &folder, const QString &workspace, int rounds)
{
    const ModelOutput picture{grainyPicture(), "image/png"};
    QElapsedTimer clock;
    clock.start();
    const auto now = [&] { return double(clock.nsecsElapsed()) / 1e6; };
    // Atomic, so that the provider may answer on another thread than the one that reads the time.
    std::atomic<double> completedAt = 0;
    QueueProvider provider([&](const QString &, const QJsonObject &) { return QList{picture}; });
    // Notes the moment at which the provider says that the job is completed, on the same clock
    // that is read when the tile appears.
    provider.onAnswer([&](QueueProvider::Step step, HttpAnswer &answer) {
        if (step == QueueProvider::Step::Status && answer.body.contains("COMPLETED"))
            completedAt = now();
    });
    // Serves the same bytes for the yardstick, so both ways carry a picture of equal size.
    const HttpServer files([&](const HttpSeen &) { return HttpAnswer{.body = picture.bytes}; });

    Services services(folder + u"/settings"_s);
    Payment payment(services.shell, standIns(provider.hosts(), {}));
    Jobs jobs(services.shell, payment);
    const GalleryModel gallery(services.store, services.state, services.catalog);
    waited(payment.billing().keysReady());
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    // Whatever opening the library has set off must be finished, or it would slow down the first
    // round.
    QThreadPool::globalInstance()->waitForDone();
    QCoreApplication::processEvents();

    QList<double> toTile, downloads;
    for (int round = 0; round < rounds; ++round) {
        const int tiles = gallery.count();
        jobs.orders().enqueueRequests({{.prompt = u"A fox"_s}}, std::nullopt);
        // Stops at the new tile, or when the store has no more work. If there is still no tile
        // then, the job has failed and there is nothing to time.
        runUntil([&] { return gallery.count() > tiles || !services.store.isBusy(); });
        if (gallery.count() == tiles)
            qFatal("The job has failed.");
        toTile.append(now() - completedAt);
        // The tile can appear before the job is quite done. The rest has to end first, so that it
        // neither disturbs the download nor changes the number of tiles in the next round.
        runUntil([&] { return !services.store.isBusy(); });

        const double start = now();
        // Each round downloads to a file of its own, so none finds the previous one in its place.
        services.http.send({.url = files.url(), .downloadFile = folder + u"/%1.png"_s.arg(round)}).waitForFinished();
        downloads.append(now() - start);
    }
    // Taken before sorting, which loses the order of the rounds. Of the 11 sorted times, index 5
    // is the typical one.
    const double first = toTile.first();
    std::ranges::sort(toTile);
    std::ranges::sort(downloads);
    printf("from \"completed\" to the tile: %.0f ms (the first one %.0f ms), the download alone %.0f ms\n", toTile[rounds / 2],
        first, downloads[rounds / 2]);
}

// What one report of progress costs the main thread, with the window open and the job's cards in it.
static void progress(const QString &folder, const QString &workspace, int rounds)
{
    Session session(folder + u"/settings"_s, standIns({}, {}));
    LibraryStore &store = session.services().store;
    waited(store.openWorkspace(workspace));
    waited(session.services().thumbnails.stop());
    session.services().state.setFilter({});
    // A job made by hand, without an order: no provider reports on it, so the only progress is
    // what the loop below writes.
    const GenerationJob row(std::nullopt, {.prompt = u"A fox"_s, .count = 4});
    store.library()->edit([&](Edit &edit) { setStatus(edit, edit.insert(row), JobStatus::generating, {}); });
    const JobRecord job{store.library(), row.id};
    session.showWindow();
    // Looks the job up by its prompt, as its card has to be in the window for its updating to be
    // measured.
    WindowDriver(*session.window()).item(u"A fox"_s);
    QThreadPool::globalInstance()->waitForDone();

    QList<double> times;
    for (int round = 0; round < rounds; ++round) {
        // Handles what the previous step has left, outside the measured time. The figure is
        // therefore that of the call alone: the edit and everything that answers it directly.
        QCoreApplication::processEvents();
        QElapsedTimer time;
        time.start();
        job.set(&GenerationJob::detail, u"Step %1"_s.arg(round));
        times.append(double(time.nsecsElapsed()) / 1e6);
    }
    std::ranges::sort(times);
    printf("a job's progress among %lld items and %lld jobs: %.2f ms, at most %.2f ms\n", store.tables().assets.rows().size(),
        store.tables().jobs.rows().size(), times[rounds / 2], times.last());
    // Otherwise the job would stay behind in the library as one that is still generating.
    job.setStatus(JobStatus::cancelled, {});
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    const int items = brief ? 200 : 100'000;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {items, 4});
    printf("%d items\n", items);
    completedToTile(folders.path(), workspace, brief ? 1 : 11);
    // The full run also measures 1,000 items, to show whether the cost of a step depends on the
    // size of the library.
    if (!brief) {
        makeSampleLibrary(folders.path() + u"/Small"_s, {1000, 4});
        progress(folders.path(), folders.path() + u"/Small"_s, 101);
    }
    progress(folders.path(), workspace, brief ? 3 : 101);
    QThreadPool::globalInstance()->waitForDone();
}
