// The browser of sequences and the picker of clips, with 2,000 sequences and 100,000 clips: how long each takes to open, and for
// a keystroke of its search. The yardstick for that is SQL's LIKE over three columns with the same texts.

#include "base/database.h"
#include "gallery/gallery_model.h"
#include "measure.h"
#include "sequences/sequence_browser_view_model.h"
#include "shell/services.h"
#include "store/place_lookups.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"
#include "video/sequence_picker.h"

#include <QGuiApplication>

namespace {

// Rows of three texts, to be searched by SQL.
class Yardstick {
public:
    void add(const QString &a, const QString &b, const QString &c)
    {
        m_insert.bind(0, a);
        m_insert.bind(1, b);
        m_insert.bind(2, c);
        m_insert.run();
    }
    double search(const char *text)
    {
        // The text goes into the statement as it is: "fox" gives a LIKE '%fox%'. So it must hold
        // no quote, and no % or _, which LIKE takes as wildcards.
        const QByteArray like = QByteArray(" LIKE '%") + text + "%'";
        return measure([&] { m_database.integer("SELECT count(*) FROM item WHERE a" + like + " OR b" + like + " OR c" + like); });
    }

private:
    // Has to be declared before the statement, whose initializer uses it, and is destroyed after
    // it.
    Database m_database{u":memory:"_s, Database::Open::New};
    // The table has to exist before an INSERT into it can be prepared, so both are done in the
    // initializer.
    Statement m_insert = [this] {
        m_database.run("CREATE TABLE item (a TEXT, b TEXT, c TEXT)");
        return m_database.prepare("INSERT INTO item VALUES (?, ?, ?)");
    }();
};

constexpr auto searches = std::to_array<const char *>({"f", "fo", "fox", "fox asleep", "unicorn"});

void browse(Services &services)
{
    WorkspaceState &state = services.state;
    state.setFilter({});
    std::unique_ptr<SequenceBrowserViewModel> browser;
    // Leaves the mode, sets the place and makes a new browser, so that each opening starts without
    // anything kept from the one before. It has to run before `open` and `firstLines`, as
    // `browser` is null until then.
    const auto close = [&](const Place &place) {
        state.setMode({});
        state.setFilter({.location = place});
        browser.reset(new SequenceBrowserViewModel(services.shell, [] {}));
    };
    const auto open = [&] { state.setMode({WorkspaceMode::sequences}); };
    const auto firstLines = [&] { // as many as a window shows
        browser->setColumns(4);
        // Asking for a line's data is what makes its cards, and the result isn't needed. With 4
        // columns that is up to 16 cards, or fewer in a small library.
        for (int line = 0; line < std::min(4, browser->lines()->rowCount()); ++line)
            browser->lines()->index(line, 0).data(Qt::UserRole);
    };
    printf("open the browser: %.2f ms", measure(open, [&] { close(Place::all); }));
    printf(", and make its first cards: %.2f ms\n", measure(firstLines));
    printf("open it with favorites: %.2f ms\n", measure(open, [&] { close(Place::favorites); }));
    Yardstick yardstick;
    const Tables &tables = services.store.tables();
    // Only two texts of a sequence are compared, so the third column stays empty.
    for (const ClipSequence *sequence : tables.sequences.rows())
        yardstick.add(sequence->title, placeName(tables, sequence->projectID), {});
    for (const char *text : searches) {
        // The filter is emptied outside the measured time, so that "fo" is searched in the whole
        // list and not in what "f" has left.
        const double search =
            measure([&] { state.setFilter({.search = QString::fromLatin1(text)}); }, [&] { state.setFilter({}); });
        printf("search sequences for \"%s\": %.2f ms, LIKE %.2f ms, %d found\n", text, search, yardstick.search(text),
            int(browser->ids().size()));
    }
    const Asset *clip = tables.assets.rows().first();
    printf("a clip is rated meanwhile: %.2f ms\n", measure([&] {
        // The new rating differs from the old one, so the edit does change the clip: none becomes
        // 1, 4 becomes 5, and 5 becomes 1 again.
        services.store.requireLibrary().edit(
            [&](Edit &edit) { edit.set(clip, &Asset::rating, clip->rating.value_or(0) % 5 + 1); });
    }));
    state.setMode({});
}

void pick(Services &services)
{
    const GalleryModel items(services.store, services.state, services.catalog);
    SequencePicker picker(services.shell, items);
    const auto open = [&] {
        picker.open({}, {});
        picker.setWhere(u"all"_s);
    };
    printf("open the picker: %.1f ms\n", measure(open, [&] { picker.close(); }));
    // Counted before the search below empties the list.
    const int clips = picker.rowCount();
    // No clip may match these words, because the loop below takes an empty list as the sign that
    // the search has taken effect. Until then the picker still has rows.
    picker.setSearch(u"no such words"_s);
    QElapsedTimer time;
    time.start();
    double longest = 0;
    while (picker.rowCount() > 0) {
        // Measures one turn of the event loop by the thread's own time, so sleeping until the next
        // event doesn't count. The longest turn is how long the window would stand still.
        const double start = threadTime();
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        longest = std::max(longest, threadTime() - start);
    }
    printf("%d clips are ready for searching after %lld ms, in which the main thread worked for %.1f ms at once\n", clips,
        time.elapsed(), longest);
    // Brings back all rows, from which the yardstick is filled.
    picker.setSearch({});
    Yardstick yardstick;
    for (int row = 0; row < picker.rowCount(); ++row) {
        const auto item = picker.index(row).data(Qt::UserRole).value<PickerRow>();
        yardstick.add(item.name, services.store.tables().assets.record(item.id)->filename(), item.detail);
    }
    for (const char *text : searches) {
        const double search = measure([&] { picker.setSearch(QString::fromLatin1(text)); }, [&] { picker.setSearch({}); });
        printf("search clips for \"%s\": %.2f ms, LIKE %.2f ms, %d found\n", text, search, yardstick.search(text),
            picker.rowCount());
    }
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {brief ? 200 : 100'000, 4});
    Services services(folders.path() + u"/settings"_s);
    LibraryStore &store = services.store;
    waited(store.openWorkspace(workspace));
    // Taken once, before the edit. The sequences below rely on `ids` having the same order as
    // these rows.
    const Rows<Asset> assets = store.tables().assets.rows();
    QList<QUuid> ids;
    store.requireLibrary().edit([&](Edit &edit) {
        for (const Asset *asset : assets) {
            // All items become videos, so that the picker of clips has the whole library to offer.
            edit.set(asset, &Asset::mediaType, rawText(MediaType::video));
            ids.append(asset->id);
        }
    });
    // Each sequence takes five clips of its own, so 2,000 need 10,000 and the brief 20 need 100 of
    // 200. A higher number must not go beyond the library.
    const int sequences = brief ? 20 : 2000;
    for (int i = 0; i < sequences; ++i) {
        // The first of the five clips gives the project and the title. For `i` = 3 the sequence
        // holds the clips 15 to 19.
        const Asset *first = assets[i * 5];
        const Generation *made = store.tables().generationIndex.first(first->id);
        // The title is cut to 60 characters of the prompt. A clip without a generation gives the
        // title "Sequence".
        services.savedSequences.createSequence(ids.mid(i * 5, 5), first->projectID, made ? made->prompt.left(60) : u"Sequence"_s);
    }
    printf("%d clips, %d sequences\n", int(assets.size()), int(store.tables().sequences.rows().size()));
    browse(services);
    pick(services);
}
