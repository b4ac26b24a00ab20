// What the browser of contact sheets does with a large library while somebody types. The yardstick for a keystroke of search is
// SQL's LIKE over three columns with the same texts.

#include "base/database.h"
#include "comparison/sheet_browser_view_model.h"
#include "measure.h"
#include "shell/services.h"
#include "store/backfills.h"
#include "store/lookups.h"
#include "store/trash.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"

#include <QGuiApplication>

// Makes a library, cuts its contact sheets down to a fixed number and times the browser of sheets:
// its opening, a few searches, and an edit to a running list. For the comparison it copies the
// texts of the sheets into a table in memory, which is searched by LIKE. The sheets have to be cut
// down before that copy, so that both sides search the same ones. The browser follows the shared
// state, so opening and searching are done by setting its mode and filter.
int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const int items = argc > 1 ? 200 : 100'000;
    const qsizetype most = 2000;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {items, 4});
    Services services(folders.path() + u"/settings"_s);
    LibraryStore &store = services.store;
    waited(store.openWorkspace(workspace));
    Library &library = store.requireLibrary();
    const Tables &tables = library.tables();
    library.edit([&](Edit &edit) {
        // Deletes what goes beyond the first 2,000 sheets. With fewer, nothing is left to delete.
        for (const ContactSheet *sheet : tables.contactSheets.rows().mid(most))
            deleteSheet(edit, tables, *sheet);
    });
    printf("%d items, %d contact sheets\n", items, int(tables.contactSheets.rows().size()));
    printf("look for comparisons without a sheet, on the worker that opens the library: %.1f ms\n",
        measure([&] { backfillContactSheets(library); }));

    Database yardstick(u":memory:"_s, Database::Open::New);
    // One transaction around all inserts, ended by the COMMIT after the loop, spares a commit for
    // each row.
    yardstick.run("CREATE TABLE sheet (title TEXT, project TEXT, models TEXT); BEGIN");
    Statement insert = yardstick.prepare("INSERT INTO sheet VALUES (?, ?, ?)");
    for (const ContactSheet *sheet : tables.contactSheets.rows()) {
        // A sheet without a project is looked up with a null id. If no project is found, it counts
        // as being in the Inbox.
        const Project *project = tables.projects.record(sheet->projectID.value_or(QUuid()));
        QStringList models;
        // The models of a sheet's items share one column, divided by spaces. Items without a
        // generation add nothing.
        for (const QUuid &id : shown(tables, *sheet)) {
            if (const Generation *generation = tables.generationIndex.first(id))
                models.append(generation->model);
        }
        insert.bind(0, sheet->title);
        insert.bind(1, project ? project->name : u"Inbox"_s);
        insert.bind(2, models.join(u' '));
        insert.run();
    }
    yardstick.run("COMMIT");

    WorkspaceState &state = services.state;
    state.setFilter({});
    std::unique_ptr<SheetBrowserViewModel> browser;
    const auto close = [&] {
        state.setMode({});
        // A new browser for each opening, so that it can't profit from lists made earlier.
        browser.reset(new SheetBrowserViewModel(services.shell));
    };
    printf("open the browser: %.1f ms\n", measure([&] { state.setMode({WorkspaceMode::contactSheets}); }, close));
    for (const char *text : {"f", "fo", "fox", "fal-ai", "unicorn"}) {
        // The filter is emptied first, outside the measured time, so each text is searched among
        // all sheets.
        const double search =
            measure([&] { state.setFilter({.search = QString::fromLatin1(text)}); }, [&] { state.setFilter({}); });
        const double like = measure([&] {
            const QByteArray pattern = QByteArray(" LIKE '%") + text + "%'";
            yardstick.integer(
                "SELECT count(*) FROM sheet WHERE title" + pattern + " OR project" + pattern + " OR models" + pattern);
        });
        printf("search \"%s\": %.2f ms, LIKE %.2f ms, %d found\n", text, search, like, int(browser->ids().size()));
    }
    state.setFilter({});
    // The iterator is used without a check, so the library has to hold at least one job that
    // belongs to a comparison.
    const GenerationJob *job =
        *std::ranges::find_if(tables.jobs.rows(), [](const GenerationJob *job) { return job->comparisonID.has_value(); });
    int step = 0;
    // The number grows with each call, so each edit writes a text that differs from the last one.
    printf("a job's progress: %.2f ms\n",
        measure([&] { library.edit([&](Edit &edit) { edit.set(job, &GenerationJob::detail, QString::number(++step)); }); }));
}
