// What the user does with very many items at once, in the real window with a large library. What counts is for how long the
// window stands still: how long the longest event keeps the main thread.

#include "app/session.h"
#include "base/next_signal.h"
#include "measure.h"
#include "store/trash.h"
#include "support/media_files.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QFile>
#include <QGuiApplication>
#include <QQuickWindow>

#include <algorithm>

namespace {

using Application = Timed<QGuiApplication>;

// Drives the window by way of the services and reads the times that the application gathers. It
// keeps references only, so both must outlive it.
class Window {
public:
    Window(Application &application, Services &services)
        : m_application(application)
        , m_services(services)
    {
    }

    // Selects the first items in a place, as a click and another one with Shift do.
    QList<QUuid> select(const Place &place, int count)
    {
        m_services.state.setFilter({.location = place});
        QList<QUuid> ids;
        // Goes over all assets but stops collecting at `count`. An item with a deletion date fits
        // only the Trash, one without it any other place.
        m_services.store.tables().assets.each<&Asset::id, &Asset::deletedAt>(
            [&](const QUuid &id, const std::optional<Date> &deletedAt) {
                if (ids.size() < count && deletedAt.has_value() == (place == Place::trash))
                    ids.append(id);
            });
        // The first item is also passed on its own, so at least one must have been found.
        m_services.state.select({ids.begin(), ids.end()}, ids.first());
        draw();
        return ids;
    }

    // Prints how long the work took by the clock, and the three events that kept the main thread
    // busiest. Those count processor time of that thread, so waiting for a worker lengthens the
    // first number and not the others.
    void follow(const QString &what, const std::function<QCoro::Task<>()> &work)
    {
        m_application.times.clear();
        QElapsedTimer clock;
        clock.start();
        std::optional<QCoro::Task<>> working;
        // Started from an event, so that what the work does before its first pause goes through
        // notify() and is timed too. Called directly, it would run outside every event. The
        // references stay valid, as this method waits for the task.
        QMetaObject::invokeMethod(
            &m_application, [&] { working = work(); }, Qt::QueuedConnection);
        runUntil([&] { return working && working->isReady(); });
        // Read before draw(), whose 300 ms would otherwise count. The events during draw() do
        // count, since the times are sorted only after it.
        const double seconds = double(clock.elapsed()) / 1000;
        waited(std::move(*working));
        draw();
        std::vector<double> &times = m_application.times;
        // Longest first. The line below needs at least three events.
        std::ranges::sort(times, std::greater());
        printf("%-46s %6.2f s; the window stood still for %5.1f ms at most, then %5.1f and %5.1f ms\n", qPrintable(what), seconds,
            times[0], times[1], times[2]);
    }

    void undo()
    {
        follow(u"  Undo"_s, [&] { return m_services.undo.applyHistory(HistoryAction::undo); });
    }

private:
    void draw()
    {
        QElapsedTimer clock;
        clock.start();
        // Keeps handling events for a little over 300 ms, so that the window can take up what has
        // changed.
        runUntil([&] { return clock.elapsed() > 300; });
    }

    Application &m_application;
    Services &m_services;
};

// Encodes a single JPEG and writes it `count` times with another number after its end, which
// decoders ignore. That is much quicker than encoding thousands. The template 0.jpg isn't among
// the files returned.
QStringList makePictures(const QString &path, int count)
{
    const Folder folder(path, true);
    landscape(1, {320, 240}).save(folder.absolute(u"0.jpg"_s));
    const QByteArray picture = folder.read(u"0.jpg"_s);
    QStringList files;
    for (int number = 1; number <= count; ++number) {
        files.append(folder.absolute(u"%1.jpg"_s.arg(number)));
        QFile file(files.last());
        if (file.open(QIODevice::WriteOnly))
            file.write(picture + QByteArray::number(number)); // or the library would skip it
    }
    return files;
}

} // namespace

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
    session.showWindow();
    Window window(application, services);
    const int many = brief ? 100 : 10'000;
    const int some = brief ? 10 : 2000;
    const QString items = u" %1 items"_s.arg(many);
    const QUuid project = services.store.tables().projects.rows().first()->id;

    QList<QUuid> ids = window.select(Place::all, many);
    window.follow(u"move%1 to the Trash"_s.arg(items), [&] { return services.curation.trash(ids); });
    window.undo();
    // The Undo has brought the items back, so they are moved again, untimed, for the restoring to
    // have something in the Trash.
    waited(services.curation.trash(ids));
    ids = window.select(Place::trash, many);
    window.follow(u"restore%1"_s.arg(items), [&] { return services.curation.restore(ids, Curation::RestoreTo::gallery); });
    window.undo();
    // Redo restores the items again after that Undo, so that the next steps find them in the
    // gallery.
    waited(services.undo.applyHistory(HistoryAction::redo));

    ids = window.select(Place::all, some);
    // The paste goes on after the call returns, so the task waits until nothing is being imported.
    // It asks again after each signal, as the signal alone doesn't say that the import is over.
    // The captures stay alive because follow() holds the function until the task is done.
    window.follow(u"paste %1 items"_s.arg(some), [&]() -> QCoro::Task<> {
        services.clipboard.copyItems(ids);
        services.clipboard.pasteMedia(std::nullopt);
        while (services.store.importing())
            co_await nextSignal(&services.store, &LibraryStore::workChanged);
    });
    window.undo();
    const QStringList pictures = makePictures(folders.path() + u"/pictures"_s, some);
    window.follow(u"import %1 pictures"_s.arg(some), [&]() -> QCoro::Task<> {
        services.import.importFiles(pictures, std::nullopt);
        while (services.store.importing())
            co_await nextSignal(&services.store, &LibraryStore::workChanged);
    });
    window.undo();

    ids = window.select(Place::all, many);
    const auto move = [&] { return services.projects.moveItems(ids, project); };
    window.follow(u"move%1 to a project"_s.arg(items), move);
    window.undo();
    // Once more after the Undo, so that the project has the items when it is deleted.
    waited(move());
    services.projects.archiveProject(project, true);
    window.select(project, 1);
    window.follow(u"delete that project"_s, [&] { return services.projects.deleteArchivedProject(project); });
    window.undo();

    // Empties the Trash of what earlier steps left there, so that the timed run is about these
    // items.
    waited(Trash(services.store).emptyTrash());
    waited(services.curation.trash(ids));
    services.state.setFilter({.location = Place::trash});
    // Waiting inside the lambda keeps the temporary Trash alive until its task is done. Returning
    // the task itself would destroy the Trash first.
    window.follow(u"delete%1 for good"_s.arg(items), [&]() -> QCoro::Task<> { co_await Trash(services.store).emptyTrash(); });
    // Tasks of the pool must end before the session and the folders go.
    QThreadPool::globalInstance()->waitForDone();
}
