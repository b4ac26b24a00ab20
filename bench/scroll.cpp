// The real window with a large library: its start, scrolling, jumping and searching. The yardstick for the start is a small
// library, that for a jump a plain grid of `Image`s in the gallery's place.

#include "app/memory_at_rest.h"
#include "app/session.h"
#include "measure.h"
#include "preview/cached_picture.h"
#include "store/lookups.h"
#include "support/faults.h"
#include "support/own_folders.h"
#include "support/sample_library.h"
#include "support/waited.h"
#include "support/window_driver.h"
#include "ui/tile_grid.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQmlComponent>
#include <QQuickWindow>
#include <QRandomGenerator>
#include <QTest>

#include <algorithm>

namespace {

// Drives a real window through a start, scrolling, jumps and a search, and prints the times of
// each. The main function makes the libraries in a child process first, then leads one session
// through all steps, so each finds the window as the last one left it. The basis is drawFrame,
// which waits for one whole frame. On it stands drawPictures, which repeats frames until the
// pictures in sight are loaded, and drawTiles, which the other steps use. Milliseconds taken here
// go to print as a list, one entry for each frame, jump or key.
double measure(const std::function<void()> &work)
{
    QElapsedTimer time;
    time.start();
    work();
    return double(time.nsecsElapsed()) / 1e6;
}

// Takes the list by value, as it sorts it. The list must hold at least one time. With 600 times,
// the median is the one at index 300 and the 95% mark the one at index 570.
void print(const char *what, std::vector<double> times)
{
    std::sort(times.begin(), times.end());
    // Works only on the sorted list: it counts from the first time above 16 to the end. Of 10, 16
    // and 17 ms, just the last is slow.
    const auto slow = times.end() - std::upper_bound(times.begin(), times.end(), 16);
    printf("%-34s median %5.1f ms, 95%% %5.1f ms, longest %5.1f ms, %zd of %zu over 16 ms\n", what, times[times.size() / 2],
        times[times.size() * 95 / 100], times.back(), slow, times.size());
}

// Once the user pauses, as the application's own clock sees it.
void printMemory(QQuickWindow &window)
{
    QTest::keyClick(&window, Qt::Key_Shift);
    // Half a second beyond the application's own pause, so that what it does at rest has time to
    // happen before the memory is read.
    QTest::qWait(int(std::chrono::milliseconds(MemoryAtRest::pause).count()) + 500);
    QFile status(u"/proc/self/status"_s);
    const QByteArray text = status.open(QFile::ReadOnly) ? status.readAll() : QByteArray();
    // The 6 is the length of "VmRSS:". The rest is reduced to single spaces, so its first word is
    // the number, which Linux gives in kB: 204800 becomes 200 MB. If the file can't be read, the
    // text is empty and 0 is printed.
    printf("memory: %lld MB\n", text.mid(text.indexOf("VmRSS:") + 6).simplified().split(' ').value(0).toLongLong() / 1024);
}

// `begin` is called when everything that the frame shows is settled.
void drawFrame(
    QQuickWindow &window, const std::function<void()> &begin = [] {})
{
    // The loop is also the context of two of the connections, so they end with it and no later
    // frame calls `begin` or `quit`.
    QEventLoop frame;
    QObject::connect(&window, &QQuickWindow::afterAnimating, &frame, begin, Qt::SingleShotConnection);
    // A frame that is under way doesn't show the latest changes yet, and may end after that.
    const auto connectToEnd = [&] { QObject::connect(&window, &QQuickWindow::frameSwapped, &frame, &QEventLoop::quit); };
    // With a render thread, this signal comes from there while the main thread is held. The
    // connection has to be direct, so that the end of this very frame is caught. A queued call
    // would wait for the main thread, and could come after the swap.
    QObject::connect(&window, &QQuickWindow::beforeSynchronizing, &window, connectToEnd,
        Qt::ConnectionType(Qt::DirectConnection | Qt::SingleShotConnection));
    // Asks for a frame even if nothing has changed, as with a scroll by 0. Otherwise the loop
    // below might wait for a swap that doesn't come.
    window.update();
    frame.exec();
}

// Until all pictures in sight are on the screen. They are items of a type, with a property that says so.
void drawPictures(QQuickItem &view, const char *type, const char *drawn, const QVariant &value)
{
    QQuickWindow &window = *view.window();
    int pictures = 0;
    // Walks down the tree of items. A hidden item counts as complete with all that it holds, and
    // an item of the type is judged by itself, without its children.
    const std::function<bool(QQuickItem *)> isComplete = [&](QQuickItem *item) {
        if (!item->isVisible())
            return true;
        if (!item->inherits(type))
            return std::ranges::all_of(item->childItems(), isComplete);
        // Only the vertical place counts. In a view 800 high, a picture from 790 to 990 has to be
        // ready, while one that begins at 800 is out of sight and may stay unloaded.
        const QRectF place = item->mapRectToItem(&view, item->boundingRect());
        if (place.bottom() <= 0 || place.top() >= view.height())
            return true;
        ++pictures;
        return item->property(drawn) == value;
    };
    // The walk has to come first, since it does the counting. A view without any picture isn't
    // ready, so an empty window isn't mistaken for a finished one.
    const auto areReady = [&] { return isComplete(&view) && pictures > 0; };
    for (bool shown = false; !shown;) {
        // Readiness is asked while the frame is being prepared, so `shown` means that this frame
        // has the pictures. If they become ready only later, the inner loop ends and another frame
        // is drawn to show them.
        drawFrame(window, [&] { shown = areReady(); });
        while (!shown && !areReady())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
}

void drawTiles(QQuickItem &view)
{
    drawPictures(view, "CachedPicture", "drawn", true);
}

// Behind the splash, which stays for two seconds in any case.
void start(Session &session, const char *what)
{
    double open = 0;
    // Encloses the measurement of `open`, so the second time that is printed contains the first.
    const double shown = measure([&] {
        open = measure([&] {
            session.start();
            while (session.root().chooser()->restoring())
                QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        });
        while (!session.window()->isExposed())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        drawTiles(*session.window()->contentItem());
    });
    printf("start with %s: open after %.0f ms, all tiles shown after %.0f ms\n", what, open, shown);
    QTest::qWait(500); // for the splash to leave
}

void scroll(QQuickWindow &window, QQuickItem &view, const char *what, double step, int frames)
{
    std::vector<double> whole;
    std::vector<double> ours;
    for (int i = 0; i < frames; ++i) {
        // The whole time includes waiting for the frame, while the difference of the thread's
        // times leaves the waiting out. Both lists get one entry for each frame.
        const double before = threadTime();
        whole.push_back(measure([&] {
            view.setProperty("contentY", view.property("contentY").toDouble() + step);
            drawFrame(window);
        }));
        ours.push_back(threadTime() - before);
    }
    print(what, whole);
    print("  of it, the main thread worked", ours);
}

void jump(QQuickItem &view, const char *what, int jumps, const std::function<void()> &draw)
{
    // The fixed seed gives the same row of numbers in each call, so the gallery and the plain grid
    // jump to the same fractions of their heights.
    QRandomGenerator random(1);
    std::vector<double> times;
    for (int i = 0; i < jumps; ++i) {
        // The height is read anew before each jump, outside the measured time. With a content of
        // 10,000 and a view of 800, the target lies between 0 and 9,200.
        const double to = std::round(random.bounded(view.property("contentHeight").toDouble() - view.height()));
        times.push_back(measure([&] {
            view.setProperty("contentY", to);
            draw();
        }));
    }
    print(what, times);
}

void search(Session &session, int rounds)
{
    QQuickWindow &window = *session.window();
    Q_EMIT session.root().bus()->peloraSearch();
    std::vector<double> times;
    const auto press = [&](auto key) {
        // Tiles that the key before has called for are finished first, so their loading isn't
        // counted for this key.
        drawTiles(*window.contentItem());
        times.push_back(measure([&] {
            QTest::keyClick(&window, key);
            drawFrame(window);
        }));
    };
    const std::string_view text = "fox asleep";
    // A round types ten characters and deletes them again, so it gives 20 times and the next one
    // starts from the same text.
    for (int round = 0; round < rounds; ++round) {
        std::ranges::for_each(text, press);
        std::ranges::for_each(text, [&](char) { press(Qt::Key_Backspace); });
    }
    print("a key of search, until its frame", times);
}

// Searches depth first and leaves out hidden branches, so of several grids it finds one that is in
// sight. It returns null if there is none. The callers don't check that, and therefore call
// drawTiles before it.
TileGrid *shownGrid(QQuickItem *item)
{
    if (!item->isVisible())
        return nullptr;
    if (auto *grid = qobject_cast<TileGrid *>(item))
        return grid;
    for (QQuickItem *child : item->childItems()) {
        if (TileGrid *grid = shownGrid(child))
            return grid;
    }
    return nullptr;
}

void history(Session &session, int frames, int jumps)
{
    QQuickWindow &window = *session.window();
    const double opening = measure([&] {
        session.services().state.setMode({WorkspaceMode::activity});
        drawTiles(*window.contentItem());
    });
    printf("History: open after %.0f ms\n", opening);
    QQuickItem &view = *shownGrid(window.contentItem())->view();
    scroll(window, view, "scroll, a job in 20 frames", 12, frames);
    scroll(window, view, "scroll, a job each frame", 250, frames);
    jump(view, "jump, until all pictures show", jumps, [&] { drawTiles(view); });
    search(session, jumps > 1 ? 5 : 1);
}

void jumpInPlainGrid(Session &session, int jumps)
{
    session.services().state.setMode({});
    drawTiles(*session.window()->contentItem());
    const TileGrid &tiles = *shownGrid(session.window()->contentItem());
    QQuickItem &gallery = *tiles.view();
    QStringList files;
    const GalleryModel &items = session.root().gallery()->items();
    for (int row = 0; row < items.count(); ++row)
        files.append(thumbnailURL(*session.services().store.library(), *items.asset(row)).toString());
    // Engine and component are declared before the grid, so they are destroyed after it.
    QQmlEngine engine;
    QQmlComponent component(&engine);
    component.setData(R"(import QtQuick
        GridView {
            id: grid
            anchors.fill: parent
            delegate: Image {
                width: grid.cellWidth - 10; height: width / 1.2
                source: modelData; asynchronous: true; fillMode: Image.PreserveAspectCrop
            }
        })",
        {});
    // The same cells and thumbnails as in the gallery, so that both grids have the same pictures
    // to load.
    const QSizeF cell = tiles.place(0).size();
    gallery.setVisible(false);
    const std::unique_ptr<QObject> grid(
        component.createWithInitialProperties({{u"parent"_s, QVariant::fromValue(gallery.parentItem())}, {u"model"_s, files},
            {u"cellWidth"_s, cell.width()}, {u"cellHeight"_s, cell.height()}}));
    auto &view = static_cast<QQuickItem &>(*grid);
    jump(view, "  a plain grid of Images", jumps, [&] { drawPictures(view, "QQuickImage", "progress", 1.); });
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const bool brief = argc > 1;
    const QString small = folders.path() + u"/Small"_s;
    // In a brief run both names stand for one small library, which is made just once.
    const QString large = brief ? small : folders.path() + u"/Large"_s;
    // In a process of its own, so that the memory that it takes isn't counted.
    ChildProcess maker([&] {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        const QGuiApplication application(argc, argv);
        makeSampleLibrary(small, {brief ? 200 : 1'000, brief ? 4 : 24});
        if (!brief) {
            makeSampleLibrary(large, {100'000, 24});
            // As after its first day, in which all thumbnails are looked through once.
            Folder(large).write(u".pelora/thumbnails-squares"_s, "1");
        }
        QThreadPool::globalInstance()->waitForDone();
    });
    if (!maker.succeeded())
        return 1;

    qputenv("QT_QPA_UPDATE_IDLE_TIME", "0"); // Qt would rest for 5 ms before each frame
    const QString settings = folders.path() + u"/settings"_s;
    if (!brief) {
        // In a child process too, so that the small library adds nothing to the memory printed
        // later.
        ChildProcess yardstick([&] {
            const QGuiApplication application(argc, argv);
            qputenv("PELORA_WORKSPACE", small.toUtf8());
            Session session(settings);
            start(session, "1,000 items");
        });
        if (!yardstick.succeeded())
            return 1;
    }
    const QGuiApplication application(argc, argv);
    const MemoryAtRest memoryAtRest;
    // Set before the session is made, which is handed only the settings.
    qputenv("PELORA_WORKSPACE", large.toUtf8());
    Session session(settings);
    start(session, brief ? "200 items" : "100,000 items");
    QQuickWindow &window = *session.window();
    session.root().pages()->changeLocation(Place::all);
    drawTiles(*window.contentItem());
    printMemory(window);

    const TileGrid &tiles = *findItem<TileGrid>(window.contentItem());
    QQuickItem &view = *tiles.view();
    const int frames = brief ? 3 : 600;
    scroll(window, view, "a frame in which nothing moves", 0, frames);
    scroll(window, view, "scroll, a line in 20 frames", 12, frames);
    scroll(window, view, "scroll, a line in 6 frames", 40, frames);
    scroll(window, view, "scroll, a line each frame", 250, frames);
    printMemory(window);
    const int jumps = brief ? 1 : 100;
    jump(view, "jump, until all tiles show", jumps, [&] { drawTiles(view); });
    search(session, brief ? 1 : 5);
    printMemory(window);
    history(session, frames, jumps);
    printMemory(window);
    // Has to stay last: it hides the gallery and doesn't show it again.
    jumpInPlainGrid(session, jumps);
}
