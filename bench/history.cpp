// History with a large library. The yardstick for a keystroke of its search is SQL's LIKE over three columns with the same texts.

#include "base/database.h"
#include "billing/payment.h"
#include "gallery/gallery_model.h"
#include "history/history_view_model.h"
#include "jobs/job_record.h"
#include "jobs/jobs.h"
#include "measure.h"
#include "shell/services.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QElapsedTimer>
#include <QGuiApplication>

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    // With a tenth imported, 110,000 items leave about 99,000 that have a job.
    const int items = argc > 1 ? 200 : 110'000; // a tenth of them is imported
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {items, 4});
    Services services(folders.path() + u"/settings"_s);
    Payment payment(services.shell, standIns({}, {}));
    Jobs jobs(services.shell, payment);
    const GalleryModel gallery(services.store, services.state, services.catalog);
    // Everything that starting sets off has to be over before the clock starts: the keys, the
    // opening, the thumbnails, the work in the pool, and at last the events which that work has
    // posted.
    waited(payment.billing().keysReady());
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    QThreadPool::globalInstance()->waitForDone();
    QCoreApplication::processEvents();

    LibraryStore &store = services.store;
    WorkspaceState &state = services.state;
    HistoryViewModel history(services.shell, payment.billing(), jobs, gallery);
    QAbstractItemModel &rows = *history.jobs();
    QElapsedTimer time;
    time.start();
    state.setMode({WorkspaceMode::activity});
    printf("%d jobs\nopen History: %.1f ms\n", rows.rowCount(), double(time.nsecsElapsed()) / 1e6);

    // Words that no job contains make the end visible: the rows stay until the search can be
    // carried out, and then the list is empty. If a job did match them, the loop below wouldn't
    // end.
    history.search().setText(u"no such words"_s);
    qint64 longest = 0;
    for (QElapsedTimer turn; rows.rowCount() > 0; longest = std::max(longest, turn.nsecsElapsed())) {
        turn.start();
        QCoreApplication::processEvents();
    }
    // The clock has been running since before History was opened, so this time includes the
    // opening.
    printf("ready for searching after %lld ms, in which the main thread stood still for %.1f ms at most\n", time.elapsed(),
        double(longest) / 1e6);

    Database yardstick(u":memory:"_s, Database::Open::New);
    yardstick.run("CREATE TABLE job (prompt TEXT, model TEXT, outcome TEXT); BEGIN");
    Statement insert = yardstick.prepare("INSERT INTO job VALUES (?, ?, ?)");
    for (const GenerationJob *job : store.tables().jobs.rows()) {
        // Every job in the table must have a generation here, as the result is used without a
        // check. The job added further down has none, so it may only be inserted after this loop.
        const Generation *made = store.tables().jobGenerations.first(job->id);
        insert.bind(0, made->prompt);
        insert.bind(1, made->model);
        // Status and detail share one column, which keeps the yardstick at three.
        insert.bind(2, job->status + job->detail);
        insert.run();
    }
    yardstick.run("COMMIT");
    for (const char *text : {"f", "fo", "fox", "fox asleep", "unicorn"}) {
        const double search =
            measure([&] { history.search().setText(QString::fromLatin1(text)); }, [&] { history.search().setText({}); });
        const double like = measure([&] {
            const QByteArray pattern = QByteArray(" LIKE '%") + text + "%'";
            yardstick.integer(
                "SELECT count(*) FROM job WHERE prompt" + pattern + " OR model" + pattern + " OR outcome" + pattern);
        });
        printf("search \"%s\": %.1f ms, LIKE %.1f ms, %d found\n", text, search, like, rows.rowCount());
    }

    const GenerationJob row(std::nullopt, {.prompt = u"A fox"_s});
    // The job is inserted and set to generating in the same edit, so nobody sees it in between.
    store.library()->edit([&](Edit &edit) { setStatus(edit, edit.insert(row), JobStatus::generating, {}); });
    int step = 0;
    // First without a search, then with one that the new job matches through its prompt "A fox",
    // so that its progress concerns a row among the results.
    for (const char *text : {"", "fox"}) {
        history.search().setText(QString::fromLatin1(text));
        const double progress = measure([&] {
            // The number rises with every run and isn't reset between the two texts, so each run
            // writes a detail that wasn't there before.
            JobRecord{store.library(), row.id}.set(&GenerationJob::detail, u"Step %1"_s.arg(++step));
        });
        printf("a job's progress while \"%s\" is searched: %.2f ms\n", text, progress);
    }
    // No provider works on this job, so it would otherwise be left as generating in the library.
    JobRecord{store.library(), row.id}.setStatus(JobStatus::cancelled, {});
}
