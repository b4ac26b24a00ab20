// What the gallery does with a large library while somebody types, sorts, rates and pastes. The yardstick for a keystroke of
// search is SQL's LIKE over three columns with the same texts.

#include "base/database.h"
#include "base/settings.h"
#include "gallery/media_chooser_model.h"
#include "intake/library_clipboard.h"
#include "measure.h"
#include "providers/fal_catalog.h"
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
    // Any argument at all makes the run a brief one with 200 items.
    const int items = argc > 1 ? 200 : 100'000;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {items, items == 200 ? 4 : 24});
    LibraryStore store;
    waited(store.openWorkspace(workspace));
    Library &library = store.requireLibrary();
    const Tables &tables = library.tables();

    const auto workersAreFree = [] { QThreadPool::globalInstance()->waitForDone(); };
    printf("%d items\n", items);
    printf("rows, on the worker that opens the library: %.0f ms\n", measure([&] { GalleryRows rows(tables); }, workersAreFree));
    // The temporary rows live until the end of the full expression, and so until the wait for
    // their preparation is over.
    printf("texts and order of names, on a worker: %.0f ms\n",
        measure([&] { GalleryRows(tables).preparation().waitForFinished(); }));

    Settings settings(folders.path() + u"/settings"_s);
    const FalCatalog catalog(settings);
    WorkspaceState state(store, settings);
    GalleryModel gallery(store, state, catalog);
    // The pool comes first and the events second, because finished work may have posted its
    // results to the main thread. Left over, both would count towards the first search.
    workersAreFree();
    QCoreApplication::processEvents();

    Database yardstick(u":memory:"_s, Database::Open::New);
    // The transaction opened here stays open until the COMMIT after the loop; without it every
    // INSERT would be a transaction of its own.
    yardstick.run("CREATE TABLE item (file TEXT, prompt TEXT, notes TEXT); BEGIN");
    Statement insert = yardstick.prepare("INSERT INTO item VALUES (?, ?, ?)");
    for (const Asset *asset : tables.assets.rows()) {
        // An asset without a generation still gets a row, with an empty prompt, so that LIKE has
        // to read as many rows as there are assets.
        const Generation *generation = tables.generationIndex.first(asset->id);
        insert.bind(0, asset->filename());
        insert.bind(1, generation ? generation->prompt : QString());
        insert.bind(2, asset->notes.value_or(QString()));
        insert.run();
    }
    yardstick.run("COMMIT");

    MediaChooserModel chooser(store, gallery, {.imagesOnly = true});
    printf("open the media chooser: %.1f ms\n", measure([&] { chooser.setListing(true); }, [&] { chooser.setListing(false); }));
    // The first four texts grow as they do while somebody types; the last one has nothing in
    // common with them.
    for (const char *text : {"f", "fo", "fox", "fox asleep", "unicorn"}) {
        const double search =
            measure([&] { state.setFilter({.search = QString::fromLatin1(text)}); }, [&] { state.setFilter({}); });
        const double like = measure([&] {
            // For "fox" this gives LIKE '%fox%'. The text goes into the SQL as it stands, so the
            // words in the list must not contain a quote, a percent sign or an underscore. Joined
            // by OR, an item with matches in several columns counts once.
            const QByteArray pattern = QByteArray(" LIKE '%") + text + "%'";
            yardstick.integer("SELECT count(*) FROM item WHERE file" + pattern + " OR prompt" + pattern + " OR notes" + pattern);
        });
        const double choose = measure([&] { chooser.setSearch(QString::fromLatin1(text)); }, [&] { chooser.setSearch({}); });
        printf("search \"%s\": %.1f ms, LIKE %.1f ms, %d found; in the media chooser %.1f ms\n", text, search, like,
            gallery.count(), choose);
    }

    for (const char *sort : rawValues<GallerySort>) {
        const GalleryFilter filter{.sort = *fromRawText<GallerySort>(QString::fromLatin1(sort))};
        // The second function moves on to the Trash, so that setting the filter again has to put
        // the whole library in order anew and isn't a change to what is already shown.
        const double order = measure([&] { state.setFilter(filter); }, [&] { state.setFilter({.location = Place::trash}); });
        int rating = 0;
        const double edit = measure([&] {
            // The rating runs through 1, 2, 3, 4, 5 and back to 1, so that each edit really
            // changes something, also when the same item is edited again.
            rating = rating % 5 + 1;
            library.edit([&](Edit &edit) { edit.set(gallery.asset(gallery.count() / 2), &Asset::rating, rating); });
        });
        printf("order \"%s\": %.1f ms, then a rating %.1f ms\n", sort, order, edit);
    }

    MediaImport import(store);
    LibraryClipboard clipboard(store, import);
    // The sorting above can leave the gallery in the Trash, and the ids to copy are to come from
    // the library.
    state.setFilter({});
    for (const int count : {20, 200, 2000}) {
        // A brief run has too few items for the count of 2,000, and first() may not ask for more
        // than the list holds.
        const QList<QUuid> ids = gallery.ids().first(std::min(count, gallery.count()));
        const double copying = measure([&] { clipboard.copyItems(ids); });
        QElapsedTimer time;
        time.start();
        clipboard.pasteMedia(std::nullopt);
        // The call itself blocks the main thread too, so it is the first candidate for the longest
        // standstill. The import then goes on in the background, and each event pass until its end
        // is compared with it.
        qint64 longest = time.elapsed();
        for (QElapsedTimer turn; store.importing(); longest = std::max(longest, turn.elapsed())) {
            turn.start();
            QCoreApplication::processEvents();
        }
        printf("%d items: copied in %.1f ms, pasted in %lld ms, the main thread stood still for %lld ms at most\n",
            int(ids.size()), copying, time.elapsed(), longest);
    }
}
