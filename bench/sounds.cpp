// The picker of sounds for a join, in a library with 100,000 items of which 30,000 are sounds: its opening, and a keystroke of
// its search. The yardstick for that is SQL's LIKE over three columns with the same texts. Then the sounds to lay under a clip.

#include "app/session.h"
#include "audio/join_sounds_view_model.h"
#include "base/database.h"
#include "model/built_in_models.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QElapsedTimer>
#include <QGuiApplication>

#include <ctime>

// Milliseconds that this thread works. Others may keep the processor busy meanwhile.
static double measure(const std::function<void()> &work)
{
    // Seconds and nanoseconds both become milliseconds: 2 s and 500,000 ns give 2000.5.
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    };
    const double start = now();
    work();
    return now() - start;
}

// Turns 3 of 10 items into sounds of all kinds, and returns one.
static QUuid makeSounds(LibraryStore &store)
{
    const QString models[] = {builtIn().speech.id, builtIn().music.id, builtIn().soundEffect.id};
    const Rows<Asset> assets = store.tables().assets.rows();
    store.requireLibrary().edit([&](Edit &edit) {
        for (qsizetype i = 0; i < assets.size(); ++i) {
            // The items 0, 1 and 2 of each ten become sounds, so 100,000 items give 30,000. The
            // others become images, whatever they were before.
            const bool isSound = i % 10 < 3;
            edit.set(assets[i], &Asset::mediaType, rawText(isSound ? MediaType::audio : MediaType::image));
            // The remainder by 3 mixes the kinds: the items 0, 1 and 2 get speech, music and sound
            // effect, the items 10, 11 and 12 get music, sound effect and speech. An item without
            // a generation changes only its media type.
            if (const Generation *made = store.tables().generationIndex.first(assets[i]->id); made && isSound)
                edit.set(made, &Generation::model, models[i % 3]);
        }
    });
    // Item 0 is among the sounds, so the first one can be handed to the join.
    return assets.first()->id;
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {argc > 1 ? 200 : 100'000, 4});

    Session session(folders.path() + u"/settings"_s, standIns({}, {}));
    Services &services = session.services();
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    const QUuid first = makeSounds(services.store);
    session.showWindow();
    const WindowDriver hand(*session.window());
    // Lets the window finish its start, so that this work isn't counted as part of opening the
    // picker.
    hand.settles();

    printf("open the picker: %.1f ms", measure([&] { services.sheets.setClipTool(ClipTool{ClipTool::join, {first}}); }));
    // Runs what the opening has left to the event loop, so that its own time and that of showing
    // it are told apart.
    printf(", then to show it %.1f ms\n", measure([] { QCoreApplication::processEvents(); }));
    // The picker belongs to the view of the current tool, so the reference is used only until
    // another tool is set below.
    SoundPicker &picker = *qobject_cast<JoinSoundsViewModel *>(services.sheets.tool().view)->picker();
    picker.setWhere(u"all"_s);
    const int sounds = picker.rowCount();
    // Nothing may match these words: the loop below ends when the list is empty, which shows that
    // the texts have become searchable.
    picker.setSearch(u"no such words"_s);
    QElapsedTimer time;
    time.start();
    double longest = 0;
    // As `measure` counts only the work of this thread, the sleep until an event comes adds
    // nothing to the longest turn.
    while (picker.rowCount() > 0)
        longest = std::max(longest, measure([] { QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); }));
    printf("%d sounds are ready for searching after %lld ms, in which the main thread worked for %.1f ms at once\n", sounds,
        time.elapsed(), longest);
    picker.setSearch({});

    Database yardstick(u":memory:"_s, Database::Open::New);
    yardstick.run("CREATE TABLE sound (name TEXT, file TEXT, detail TEXT); BEGIN");
    Statement insert = yardstick.prepare("INSERT INTO sound VALUES (?, ?, ?)");
    // Goes through the rows after the search is cleared, so the table gets all sounds that the
    // picker offers.
    for (int row = 0; row < picker.rowCount(); ++row) {
        const auto sound = picker.index(row).data(Qt::UserRole).value<PickerRow>();
        insert.bind(0, sound.name);
        insert.bind(1, services.store.tables().assets.record(sound.id)->filename());
        insert.bind(2, sound.detail);
        insert.run();
    }
    yardstick.run("COMMIT");
    // The searches follow each other without a reset, as when typing: "fo" starts from the result
    // of "f". The empty text at the end brings back the whole list, and its pattern '%%' matches
    // any text.
    for (const char *text : {"f", "fo", "fox", "fox asleep", "music", "unicorn", ""}) {
        const double search = measure([&] { picker.setSearch(QString::fromLatin1(text)); });
        const double draw = measure([] { QCoreApplication::processEvents(); });
        const double like = measure([&] {
            const QByteArray pattern = QByteArray(" LIKE '%") + text + "%'";
            yardstick.integer("SELECT count(*) FROM sound WHERE name" + pattern + " OR file" + pattern + " OR detail" + pattern);
        });
        printf("search \"%s\": %.2f ms, LIKE %.2f ms, %d found; then to show them %.1f ms\n", text, search, like,
            picker.rowCount(), draw);
        // Work that this search has left behind ends here and doesn't fall into the time of the
        // next one.
        hand.settles();
    }

    // The tool for adding a sound gets a video, which makeSounds has left none of. So one item is
    // turned into one, and the window settles before the opening is timed.
    const Asset *clip = services.store.tables().assets.rows().last();
    services.store.requireLibrary().edit([&](Edit &edit) { edit.set(clip, &Asset::mediaType, rawText(MediaType::video)); });
    hand.settles();
    printf("open the sounds for a clip: %.1f ms", measure([&] {
        services.sheets.setClipTool(ClipTool{ClipTool::addSound, {clip->id}});
    }));
    printf(", then to show them %.1f ms\n", measure([] { QCoreApplication::processEvents(); }));
    services.sheets.setClipTool(std::nullopt);
}
