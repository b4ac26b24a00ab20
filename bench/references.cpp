// What it costs to search and to mention one of 2,000 saved references. The yardstick is SQL's LIKE over three columns with the
// same texts.

#include "app/session.h"
#include "base/database.h"
#include "measure.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/stand_ins.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QGuiApplication>
#include <QTest>

// Of the main thread alone.
static double measureOnce(const std::function<void()> &work)
{
    // Processor time, so sleeping in an event loop until a frame comes adds next to nothing, and
    // neither does what other threads do.
    const double start = threadTime();
    work();
    return threadTime() - start;
}

int main(int argc, char **argv)
{
    const OwnFolders folders;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const bool brief = argc > 1;
    const QString workspace = folders.path() + u"/Pelora"_s;
    makeSampleLibrary(workspace, {brief ? 200 : 100'000, 4});

    Session session(folders.path() + u"/settings"_s, standIns({}, {}));
    Services &services = session.services();
    waited(services.store.openWorkspace(workspace));
    waited(services.thumbnails.stop());
    Database yardstick(u":memory:"_s, Database::Open::New);
    yardstick.run("CREATE TABLE reference (name TEXT, kind TEXT, notes TEXT)");
    Statement insert = yardstick.prepare("INSERT INTO reference VALUES (?, ?, ?)");
    const Rows<Asset> assets = services.store.tables().assets.rows();
    services.store.requireLibrary().edit([&](Edit &edit) {
        for (int i = 0; i < (brief ? 20 : 2000); ++i) {
            QList<QUuid> images;
            // Takes 1 to 8 images, starting at asset i and going round at the end: i = 10 looks
            // for three from asset 10 on and passes over other media. With too few images some
            // repeat, and without a single one the loop wouldn't end.
            for (qsizetype at = i; images.size() < 1 + i % 8; ++at) {
                if (const Asset *asset = assets[at % assets.size()]; asset->type() == MediaType::image)
                    images.append(asset->id);
            }
            const SavedReference &reference = *edit.insert(SavedReference(
                u"Fox asleep %1"_s.arg(i), SavedReferenceDraft::kinds()[i % 6], {}, images, u"From the shoot in March"_s, {}));
            // The same three texts go into the yardstick, so that both searches have equal work.
            insert.bind(0, reference.name);
            insert.bind(1, reference.kind);
            insert.bind(2, reference.notes);
            insert.run();
        }
    });

    // A model apart from the window's own, so that a search can be timed without any cards being
    // made.
    SavedReferenceBrowserViewModel browser(services.shell, [](const QUuid &) {});
    browser.setColumns(4);
    browser.setListing(true);
    session.showWindow();
    const WindowDriver hand(*session.window());
    printf("open the page: %.1f ms\n", measureOnce([&] {
        services.state.setMode({WorkspaceMode::savedReferences});
        QCoreApplication::processEvents();
    }));
    hand.settles();
    // As somebody types it, letter by letter, then a word from the notes and one that is in no
    // name or note.
    for (const char *text : {"f", "fo", "fox", "fox asleep 1", "march", "unicorn", ""}) {
        const QString wanted = QString::fromLatin1(text);
        // Another text is set before each of the seven runs, so that the timed call really changes
        // the search.
        const double search = measure([&] { browser.setSearch(wanted); }, [&] { browser.setSearch(u"something else"_s); });
        // LIKE ignores the case of ASCII letters, so "fox" finds "Fox asleep 1" here too. The
        // texts can stand in the SQL as they are, since they contain no quotes or wildcards.
        const double like = measure([&] {
            const QByteArray pattern = QByteArray(" LIKE '%") + text + "%'";
            yardstick.integer(
                "SELECT count(*) FROM reference WHERE name" + pattern + " OR kind" + pattern + " OR notes" + pattern);
        });
        const double shown = measureOnce([&] {
            session.root().search()->setText(wanted);
            QCoreApplication::processEvents();
        });
        printf("search \"%s\": %.2f ms, LIKE %.2f ms; in the window, with its cards, %.1f ms\n", text, search, like, shown);
        hand.settles();
    }
    // The driver's keys go to whatever has the focus, so the prompt must have it before the typing
    // starts.
    session.root().composer()->state().focus();
    hand.type(u"A fox beside "_s);
    QTest::qWait(500); // nobody writes that much sooner
    // Lets earlier work settle first, so that its frames aren't taken for the answer. The loop is
    // connected before the work begins, and ends with the next frame that is swapped.
    const auto untilDrawn = [&](const std::function<void()> &work) {
        hand.settles();
        return measureOnce([&] {
            QEventLoop frame;
            QObject::connect(session.window(), &QQuickWindow::frameSwapped, &frame, &QEventLoop::quit);
            work();
            frame.exec();
        });
    };
    const double first = untilDrawn([&] { hand.type(u"@"_s); });
    const double next = untilDrawn([&] { hand.key(Qt::Key_Down); });
    // Takes the menu and the "@" away, so that the second "@" is typed at the same place. Its time
    // then shows what only the first menu had to pay for.
    hand.key(Qt::Key_Escape);
    hand.key(Qt::Key_Backspace);
    const double again = untilDrawn([&] { hand.type(u"@"_s); });
    printf("the menu for an \"@\" in the prompt, until it is on the screen: %.1f ms\n", first);
    printf("a key in that menu: %.1f ms; the menu for a later \"@\": %.1f ms\n", next, again);
}
