// A 1080p30 clip in the player: its first frame, exact seeks, and playing it in a window. The yardstick is the ffmpeg command,
// which decodes the same frames and scales them to the same size.

#include "media/media_process.h"
#include "preview/player_picture.h"
#include "support/media_files.h"
#include "support/own_folders.h"
#include "support/window_driver.h"
#include "ui/theme.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QTest>

namespace {

// The size of the pictures that the player is asked for. The ffmpeg options and the windows below
// repeat it as text, so they must change together for the comparison to hold.
constexpr QSize room(1280, 720);

// A single run by the clock on the wall, so that the work of other threads and processes counts
// too.
double measure(const std::function<void()> &work)
{
    QElapsedTimer time;
    time.start();
    work();
    return double(time.nsecsElapsed()) / 1e6;
}

// Sorts its own copy. Of 15 times it takes the eighth, of an even number the upper of the middle
// two. There must be at least one.
double median(std::vector<double> times)
{
    std::ranges::sort(times);
    return times[times.size() / 2];
}

// Sleeps until an event arrives and only then asks again. What makes the condition true must
// therefore wake this thread, or the wait goes on.
void waitUntil(const std::function<bool()> &condition)
{
    while (!condition())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// The time until the player has another picture than before, told by the cache key, which is read
// before the seek starts. A seek that ends with the same picture and no failure would wait
// forever. A failure ends the benchmark.
double seek(Player &player, double seconds)
{
    return measure([&, before = player.picture().cacheKey()] {
        player.seek(seconds);
        waitUntil([&] { return player.picture().cacheKey() != before || !player.failure().isEmpty(); });
        if (!player.failure().isEmpty())
            qFatal("%s", qPrintable(player.failure()));
    });
}

double decodeWithFfmpeg(const QString &clip, double from, int frames)
{
    // Scaled to the same size and thrown away, so that no encoding or writing counts. The clip's
    // path is kept out of the split, as it may contain spaces, and -ss stands before -i so that
    // ffmpeg jumps to the nearest keyframe before it decodes.
    const QString options = u"-an -frames:v %1 -s 1280x720 -sws_flags bilinear -pix_fmt bgra -f null -"_s.arg(frames);
    return measure([&] { runFfmpeg(QStringList{u"-ss"_s, QString::number(from), u"-i"_s, clip} + options.split(u' ')); });
}

void seekAround(const QString &clip, int seconds, int rounds)
{
    std::vector<double> first, firstYardstick, exact, exactYardstick;
    for (int i = 0; i < rounds; ++i) {
        // Spreads the targets over the clip, each on a frame: with 10 seconds, i = 1 gives frame
        // 96 % 300 = 96, which is 3.2 s. The point in `30.` keeps the fraction.
        const double to = (i * 67 + 29) % (seconds * 30) / 30.;
        // The spare helper starts meanwhile.
        firstYardstick.push_back(decodeWithFfmpeg(clip, 0, 1));
        exactYardstick.push_back(decodeWithFfmpeg(clip, to, 1));
        // A new player each round, so that the first picture includes opening the clip. The exact
        // seek then starts with the clip open.
        Player player;
        player.setUrl(QUrl::fromLocalFile(clip));
        player.setRoom(room);
        first.push_back(seek(player, 0));
        exact.push_back(seek(player, to));
    }
    printf("first frame: %.0f ms, ffmpeg %.0f ms\n", median(first), median(firstYardstick));
    printf("exact seek: %.0f ms, ffmpeg %.0f ms\n", median(exact), median(exactYardstick));
}

void play(const QString &clip, int seconds)
{
    // No connection has this name, so the theme gets one that isn't connected to any bus.
    const PeloraTheme theme{QDBusConnection(u"none"_s)};
    QQmlEngine engine;
    engine.addImportPath(u":/"_s);
    QQmlComponent component(&engine);
    component.setData("import QtQuick; import Pelora.Ui; import Pelora.Preview;"
                      "Window { width: 1280; height: 720; visible: true;"
                      "PlayerView { anchors.fill: parent; large: true; player: Player {} } }",
        {});
    const std::unique_ptr<QQuickWindow> window(qobject_cast<QQuickWindow *>(component.create()));
    if (!window || !QTest::qWaitForWindowExposed(window.get()))
        qFatal("No window: %s", qPrintable(component.errorString()));
    Player &player = *findItem<PlayerPicture>(window->contentItem())->player();
    player.setUrl(QUrl::fromLocalFile(clip));
    seek(player, 0);

    // The window's own thread draws while the main thread waits, so it may look at the player as a frame begins.
    QElapsedTimer time;
    time.start();
    // Taken after the seek, so that the picture already there doesn't count as one that was
    // played.
    qint64 drawn = player.picture().cacheKey();
    std::optional<double> due; // of the picture that is being drawn, by `time`
    double handedOver = 0;
    std::vector<double> delays;
    // When the new picture was due, by `time`: now, less how far the player is past the start of
    // its frame. At 110 ms into the clip, 110 mod 33.3 is 10, so at 500 on the clock the picture
    // was due at 490.
    QObject::connect(&player, &Player::pictureChanged,
        [&] { handedOver = double(time.nsecsElapsed()) / 1e6 - std::fmod(player.time() * 1000, 1000. / 30); });
    // Declared after what the two lambdas below use, so it goes first and takes their connections
    // with it.
    const QObject watcher;
    QObject::connect(
        window.get(), &QQuickWindow::beforeSynchronizing, &watcher,
        [&] {
            if (std::exchange(drawn, player.picture().cacheKey()) != drawn)
                due = handedOver;
        },
        Qt::DirectConnection);
    // Only a frame with a new picture has a `due`, and the exchange clears it, so a frame that
    // repeats a picture adds no delay.
    QObject::connect(
        window.get(), &QQuickWindow::frameSwapped, &watcher,
        [&] {
            if (due)
                delays.push_back(double(time.nsecsElapsed()) / 1e6 - *std::exchange(due, {}));
        },
        Qt::DirectConnection);
    player.play();
    waitUntil([&] { return !player.isPlaying(); });
    // Time for the last picture to reach the screen. Then the window goes, so that its thread no
    // longer adds delays while they are counted.
    QTest::qWait(100);
    window->hide();
    window->destroy();
    // The first picture was there before playing began: 10 seconds leave 299. With 290 delays, 9
    // were dropped.
    const int frames = seconds * 30 - 1;
    printf("playing: %d of %d frames dropped", frames - int(delays.size()), frames);
    if (!delays.empty())
        printf(", on screen %.0f ms after their time, at most %.0f ms", median(delays), std::ranges::max(delays));
    printf("; ffmpeg decodes %.0f frames a second\n", seconds * 30 / decodeWithFfmpeg(clip, 0, seconds * 30) * 1000);
}

// Eight clips side by side, and how long anything else that the window is to do waits for them.
void playTogether(const QString &clip, int seconds)
{
    const PeloraTheme theme{QDBusConnection(u"none"_s)};
    QQmlEngine engine;
    engine.addImportPath(u":/"_s);
    QQmlComponent component(&engine);
    component.setData("import QtQuick; import Pelora.Ui; import Pelora.Preview;"
                      "Window { width: 1280; height: 720; visible: true; property url file;"
                      "Grid { columns: 4; spacing: 16; Repeater { model: 8; InlineVideo {"
                      "    width: 300; height: 169; muted: true; url: file } } } }",
        {});
    // The file is set while the window is being created, so that the clips have their address from
    // the start.
    const std::unique_ptr<QQuickWindow> window(
        qobject_cast<QQuickWindow *>(component.createWithInitialProperties({{u"file"_s, QUrl::fromLocalFile(clip)}})));
    if (!window || !QTest::qWaitForWindowExposed(window.get()))
        qFatal("No window: %s", qPrintable(component.errorString()));

    int pictures = 0;
    // The content's first child is the grid. Its children include the Repeater, which the cast
    // leaves out.
    for (QQuickItem *item : window->contentItem()->childItems().first()->childItems()) {
        if (const auto *shown = qobject_cast<PlayerPicture *>(item)) {
            waitUntil([&] { return shown->isDrawn(); });
            QObject::connect(shown->player(), &Player::pictureChanged, [&] { ++pictures; });
        }
    }
    std::vector<double> waits;
    QElapsedTimer time;
    time.start();
    while (time.elapsed() < seconds * 1000) {
        waits.push_back(measure([] {
            QEventLoop turn;
            // Queued, so that it waits its turn behind what the thread has to do already; the time
            // until the loop ends is the wait. A direct quit before exec() would have no effect.
            QMetaObject::invokeMethod(&turn, &QEventLoop::quit, Qt::QueuedConnection);
            turn.exec();
        }));
        QTest::qWait(5);
    }
    std::ranges::sort(waits);
    printf("eight clips: %.0f of 240 pictures a second, an event waits %.1f ms, 1%% over %.0f ms, at most %.0f ms\n",
        double(pictures) / seconds, waits[waits.size() / 2], waits[waits.size() * 99 / 100], waits.back());
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const bool brief = argc > 1;
    const QGuiApplication application(argc, argv);
    MediaProcess::keepSpare();
    const int seconds = brief ? 1 : 10;
    const QString clip = folders.path() + u"/clip.mp4"_s;
    const QString recipe = u"-f lavfi -i testsrc2=s=1920x1080:r=30 -f lavfi -i anullsrc -t %1 -g 60 -preset %2"_s;
    // %1 is the length, without which the silent sound track would never end. The path is added
    // after the split, to stay one argument.
    runFfmpeg(recipe.arg(seconds).arg(brief ? "ultrafast" : "veryfast").split(u' ') << clip);
    seekAround(clip, seconds, brief ? 1 : 15);
    play(clip, seconds);
    playTogether(clip, seconds);
}
