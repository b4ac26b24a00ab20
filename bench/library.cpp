// Opening a large library while the main thread goes on, beside SQLite's own scan of its tables. Then single edits and their
// Undo.

#include "library/library.h"

#include "base/task.h"
#include "support/faults.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "workspace/schema_migration.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QThread>

#include <algorithm>

namespace {

double milliseconds(const QElapsedTimer &time)
{
    return double(time.nsecsElapsed()) / 1e6;
}

// The resident memory of this process, from the VmRSS line that Linux gives in kB. Once the
// whitespace is simplified, the first word after the label is the number: "VmRSS:   204800 kB"
// gives 200. The division rounds down, and 0 means that the file couldn't be opened.
qint64 megabytes()
{
    QFile status(u"/proc/self/status"_s);
    if (!status.open(QFile::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
    return text.mid(text.indexOf("VmRSS:") + 6).simplified().split(' ').value(0).toLongLong() / 1024;
}

void print(const char *what, std::vector<double> times)
{
    // After sorting, the index is the rank: of 1000 times, number 500 is the median, and the ten
    // longest begin at 990. There must be at least one time.
    std::sort(times.begin(), times.end());
    printf("%-28s median %6.2f ms, 99%% %6.2f ms, longest %6.2f ms\n", what, times[times.size() / 2],
        times[times.size() * 99 / 100], times.back());
}

std::shared_ptr<Library> open(const QString &path)
{
    QElapsedTimer time;
    time.start();
    const QFuture<std::shared_ptr<Library>> opening = onWorker([path, home = QThread::currentThread()] {
        const auto library = Library::open(path);
        // Qt lets only the thread that an object lives in hand it to another, so the worker does
        // it. `home` is set where the lambda is made, on the calling thread.
        library->moveToThread(home);
        return library;
    });
    double stall = 0;
    // `stall` is updated after the body, so it compares whole turns of the event loop.
    for (QElapsedTimer turn; !opening.isFinished(); stall = std::max(stall, milliseconds(turn))) {
        turn.start();
        QCoreApplication::processEvents();
    }
    printf("open %.0f ms, the main thread stood still for %.1f ms at most, %lld MB\n", milliseconds(time), stall, megabytes());
    return opening.result();
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const int assets = argc > 1 ? 200 : 100'000;
    const QString workspace = folders.path() + u"/Pelora"_s;
    // In a process of its own, whose memory doesn't count here.
    ChildProcess maker([&] {
        const QCoreApplication application(argc, argv);
        makeSampleLibrary(workspace, {assets, assets == 200 ? 4 : 24});
        QThreadPool::globalInstance()->waitForDone();
    });
    if (!maker.succeeded())
        return 1;

    const QGuiApplication application(argc, argv);
    printf("%d assets; %lld MB before\n", assets, megabytes());
    QElapsedTimer time;
    time.start();
    {
        // NOT INDEXED keeps SQLite from answering out of an index, and the last column makes it go
        // through the rows to their end.
        const Database database(workspace + u'/' + libraryFile, Database::Open::ToRead);
        for (const TableSchema &table : librarySchema())
            database.integer(
                "SELECT count(*) FROM " + table.name + " NOT INDEXED WHERE n > 0 AND " + table.columns.back().name + " IS NULL");
    }
    printf("scan %.0f ms\n", milliseconds(time));

    std::shared_ptr<Library> library;
    for (int i = 0; i < 3; ++i) {
        // Lets go of the last library before the next one opens, so that this pointer doesn't keep
        // two in memory.
        library.reset();
        library = open(workspace);
    }

    std::vector<double> edits;
    std::vector<double> undos;
    const auto &rows = library->tables().assets.rows();
    for (int i = 0; i < 1000; ++i) {
        // The large step spreads the edits over the table: with 100,000 rows, i = 13 gives 102,947
        // % 100,000 = row 2,947.
        const Asset *asset = rows[i * 7919 % rows.size()];
        time.restart();
        library->edit(u"Rating"_s, [&](Edit &edit) { edit.set(asset, &Asset::rating, i % 5 + 1); });
        edits.push_back(milliseconds(time));
        time.restart();
        // The history works as a coroutine, and waitFor runs the event loop until it is done, so
        // the time covers all of the Undo.
        QCoro::waitFor(library->history().apply(library, HistoryAction::undo));
        undos.push_back(milliseconds(time));
    }
    print("one edit", edits);
    print("its Undo", undos);
    printf("%lld MB after\n", megabytes());
}
