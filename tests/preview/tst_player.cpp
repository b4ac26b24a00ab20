/*
 * Checks the player and what it works with: frames, sound samples, loops, failures, and the views
 * with their controls. Counting clips and sounds carry their own numbers, so a picture or a buffer
 * tells which frame or sample it is. Loading and playing take their time, so checks poll with
 * soon() or look for an item of the view. Tests that need a sound server run in a process of their
 * own.
 */
#include "media/file_news.h"
#include "media/playback.h"
#include "preview/player_picture.h"
#include "preview/sound_stage.h"
#include "preview/sound_transport.h"
#include "support/media_files.h"
#include "support/playing.h"
#include "ui/view_test.h"

#include <QAccessible>
#include <QSignalSpy>
#include <QStandardPaths>

#include <csignal>

using namespace std::chrono_literals;

namespace {

QList<int> counting(int first, int last)
{
    QList<int> numbers(last - first + 1);
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

// An MP4 file loses the last third of what follows its header.
void cutShort(const QString &path)
{
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    // With 900 bytes and mdat at 300, a third of 600 goes and 700 bytes stay. The header before it
    // stays whole, so the file still opens and fails later.
    file.resize(file.size() - (file.size() - file.readAll().indexOf("mdat")) / 3);
}

class Playing : public ViewTest {
protected:
    QString path(const char *name) const { return folder.filePath(QString::fromLatin1(name)); }
    static QByteArray quoted(const QString &file) { return '"' + QUrl::fromLocalFile(file).toEncoded() + '"'; }
    void open(const QString &file)
    {
        player.setUrl(QUrl::fromLocalFile(file));
        player.setRoom({640, 480});
    }
    int frame() const { return frameNumber(player.picture()); }
    int frameSoon(int expected) const
    {
        return soon([&] { return frame() == expected; }) ? expected : frame();
    }
    bool stops() const
    {
        return soon([&] { return !player.isPlaying(); });
    }
    Player &shownPlayer() const { return *window->findChild<Player *>(); }

    QTemporaryDir folder;
    Player player;
};

// A computer with PipeWire may have no PulseAudio: one would take the other's place.
class PlayingAloud : public Playing {
protected:
    void SetUp() override
    {
        if (QStandardPaths::findExecutable(u"pulseaudio"_s).isEmpty())
            GTEST_SKIP() << "PulseAudio isn't installed.";
    }
};

// Qt looks for the sound server once in a process. Among other tests, such a test runs again in a process of its own.
bool ranAlone()
{
    const testing::UnitTest &tests = *testing::UnitTest::GetInstance();
    // The process started below has this one test to run, so there the body goes on; in the first
    // process the caller returns.
    if (tests.test_to_run_count() == 1)
        return false;
    const QString filter =
        u"--gtest_filter=%1.%2"_s.arg(tests.current_test_info()->test_suite_name(), tests.current_test_info()->name());
    EXPECT_EQ(QProcess::execute(QCoreApplication::applicationFilePath(), {filter}), 0);
    return true;
}

} // namespace

TEST_F(Playing, SeeksToTheVeryFrame)
{
    open(makeCountingClip(path("a.mp4")));
    EXPECT_EQ(frameSoon(0), 0);
    EXPECT_EQ(player.length(), 2);
    // At 25 frames a second, 0.99 s is 24.75 and shows frame 24, and 0.76 s is just the start of
    // frame 19. Times outside the clip show its first or last frame.
    for (const auto &[time, expected] : {std::pair(1.0, 25), {0.99, 24}, {0.8, 20}, {0.76, 19}, {0.04, 1}, {7., 49}, {-1., 0}}) {
        player.seek(time);
        EXPECT_EQ(frameSoon(expected), expected) << time;
    }
    // Of a drag, the newest place counts.
    for (int i = 0; i <= 33; ++i)
        player.scrub(i / 50.);
    // scrub() takes a part of the length: 33 / 50 of 2 s is 1.32 s, which is frame 33.
    player.endScrub();
    EXPECT_EQ(frameSoon(33), 33);
    EXPECT_FALSE(player.isPlaying());

    player.setRoom({32, 32});
    EXPECT_TRUE(soon([&] { return player.picture().size() == QSize(32, 24); }));
    EXPECT_EQ(frame(), 33);
}

TEST_F(Playing, GoesOnWhenItsItemGetsAnotherName)
{
    const QString before = makeCountingClip(path("a.mp4"));
    player.setOfItem(true);
    player.setLoops(true);
    open(before);
    player.seek(1);
    player.play();
    EXPECT_EQ(frameSoon(25), 25);
    // Set up after play(), so that starting doesn't count; the new name must not interrupt the
    // playing even for a moment.
    QSignalSpy stopped(&player, &Player::playingChanged);
    ASSERT_TRUE(QFile::rename(before, path("b.mp4")));
    player.setUrl(QUrl::fromLocalFile(path("b.mp4")));
    EXPECT_GE(player.time(), 1);
    EXPECT_TRUE(soon([&] { return frame() < 25; })) << "it didn't come around";
    EXPECT_TRUE(stopped.isEmpty());
}

TEST_F(Playing, GoesToTheEndOrToAStopWithoutASoundDevice)
{
    open(makeCountingClip(path("a.mp4")));
    QSignalSpy ended(&player, &Player::ended);
    QList<int> frames;
    QObject::connect(&player, &Player::pictureChanged, [&] { frames << frame(); });
    player.setStop(1.2);
    player.seek(0.8);
    player.play();
    EXPECT_TRUE(stops());
    EXPECT_EQ(player.time(), 1.2);
    // 1.2 s is where frame 30 begins; the stop isn't part of what is played, so 29 is the last.
    EXPECT_EQ(frameSoon(29), 29);
    EXPECT_TRUE(ended.isEmpty());

    // The stop held for one run, so this one goes to the end.
    player.play();
    EXPECT_TRUE(stops());
    EXPECT_EQ(player.time(), 2);
    EXPECT_EQ(frameSoon(49), 49);
    EXPECT_EQ(ended.size(), 1);
    EXPECT_EQ(frames.first(), 20);
    EXPECT_TRUE(std::ranges::is_sorted(frames));

    player.play();
    EXPECT_EQ(player.time(), 0);
}

TEST_F(Playing, HoldsTheLastFrame)
{
    open(makeCountingClip(path("a.mp4")));
    player.play();
    player.hold();
    EXPECT_EQ(frameSoon(49), 49);
    // The time is where the last frame starts, 49 / 25 s, not the length of 2 s as after playing
    // to the end.
    EXPECT_DOUBLE_EQ(player.time(), 1.96);
    EXPECT_FALSE(player.isPlaying());

    open(makeClip(path("short.mp4"), {.seconds = 0.1, .sound = false}));
    player.hold();
    EXPECT_TRUE(soon([&] { return !player.picture().isNull(); }));
    EXPECT_EQ(player.time(), 0);
}

TEST_F(Playing, PlaysATimelineOfSeveralPieces)
{
    const QString clip = makeCountingClip(path("a.mp4"), false);
    // The first piece takes 1 to 1.2 s of the clip, which starts with frame 25, and the second
    // takes 0 to 0.2 s, placed at 200 ms, whose last frame is 4.
    player.setTimeline(
        {.pictures = {{clip, 1s, 1200ms, 0s}, {clip, 0s, 200ms, 200ms}}, .length = 400ms, .size = {64, 48}, .frameRate = 25});
    player.setRoom({64, 48});
    EXPECT_EQ(frameSoon(25), 25);
    player.play();
    EXPECT_TRUE(stops());
    EXPECT_EQ(frameSoon(4), 4);
}

TEST_F(Playing, GetsEverySampleOnceThenSilence)
{
    Playback playback(makeCountingSound(path("a.wav"), 20'000), {});
    ASSERT_TRUE(soon([&] { return playback.sound(); }));
    const auto samples = [&](int from, std::optional<int> until, int count) {
        const auto stream =
            playback.sound()->begin(mediaTime(from, 48'000), until ? std::optional(mediaTime(*until, 48'000)) : std::nullopt);
        // Filled with ones, so that a zero read back is silence the stream has written. take() may
        // give less than asked for, so the polling goes on from what is there.
        QByteArray bytes(count * SoundStream::frameBytes, 1);
        qint64 taken = 0;
        soon([&] { return (taken += stream->take(bytes.data() + taken, bytes.size() - taken)) == bytes.size(); });
        return sampleNumbers(bytes);
    };
    // Samples are numbered from 1, so starting at 777 gives 778 first. With an end, silence
    // follows; without one the sound repeats: 10 + 20,000 + 20,000 make 40,010.
    EXPECT_EQ(samples(0, 20'000, 20'002), counting(1, 20'000) << 0 << 0);
    EXPECT_EQ(samples(777, 780, 4), counting(778, 780) << 0);
    EXPECT_EQ(samples(19'990, {}, 40'010), counting(19'991, 20'000) + counting(1, 20'000) + counting(1, 20'000));
}

TEST_F(Playing, SaysWhyAFileCannotBePlayed)
{
    QFile noise(path("noise.mp4"));
    ASSERT_TRUE(noise.open(QFile::WriteOnly) && noise.write(QByteArray(5000, 'x')) && noise.flush());
    for (const QString &file : {noise.fileName(), path("missing.mp4")}) {
        open(file);
        player.play();
        EXPECT_TRUE(stops());
        EXPECT_FALSE(player.failure().isEmpty());
    }

    // Without room for pictures, it is the sound that runs out.
    for (const bool sound : {false, true}) {
        const QString file = makeCountingClip(path(sound ? "heard.mp4" : "half.mp4"), sound);
        cutShort(file);
        open(file);
        player.setRoom(sound ? QSize() : QSize(64, 48));
        // The header is whole, so the failure shows when playing gets to the cut.
        EXPECT_TRUE(player.failure().isEmpty());
        player.play();
        EXPECT_TRUE(stops());
        EXPECT_TRUE(soon([&] { return !player.failure().isEmpty(); })) << sound;
    }

    // What is there can be played again.
    open(path("half.mp4"));
    // 1.9 s lies in the part that was cut off; 0.08 s is frame 2 and is still there, so the
    // failure is taken back.
    player.seek(1.9);
    EXPECT_TRUE(soon([&] { return !player.failure().isEmpty(); }));
    player.seek(0.08);
    EXPECT_EQ(frameSoon(2), 2);
    EXPECT_TRUE(player.failure().isEmpty());
}

TEST_F(Playing, GoesOnWhenTheFileIsBack)
{
    for (const bool withDisk : {false, true}) {
        const QString file = path(withDisk ? "disk.mp4" : "back.mp4");
        open(file);
        // The player has to have given up before the file is made, or the news might not be what
        // brings it back.
        ASSERT_TRUE(soon([&] { return !player.failure().isEmpty(); }));
        makeCountingClip(file);
        if (withDisk)
            Q_EMIT FileNews::shared().diskBack();
        else
            FileNews::shared().tell(file);
        EXPECT_EQ(frameSoon(0), 0);
        EXPECT_TRUE(player.failure().isEmpty());
    }
}

TEST_F(PlayingAloud, IsHeardSampleBySample)
{
    if (ranAlone())
        return;
    SoundServer server;
    QList<int> expected;
    const auto heard = [&] {
        QList<int> numbers = sampleNumbers(server.recorded());
        // Silence before, between and after the sounds is dropped; a lost, doubled or misplaced
        // sample still shows, as the numbers start at 1.
        numbers.removeAll(0);
        return numbers;
    };
    // The second is shorter than what a device buffers.
    for (const auto &[file, from, samples] : {std::tuple("long.wav", 4800, 24'000), {"short.wav", 0, 2400}}) {
        open(makeCountingSound(path(file), samples));
        player.seek(from / 48'000.);
        player.play();
        EXPECT_TRUE(stops());
        expected += counting(from + 1, samples);
        EXPECT_TRUE(soon([&] { return heard().size() >= expected.size(); }));
    }
    // Compared inside EXPECT_TRUE, so that a failure prints the count and not some 21,600 numbers.
    EXPECT_TRUE(heard() == expected) << heard().size();
}

TEST_F(PlayingAloud, GoesOnWhenTheSoundServerHangsOrDies)
{
    if (ranAlone())
        return;
    SoundServer server;
    open(makeSound(path("a.wav"), {.seconds = 100, .rate = 8000}));
    const auto goesOn = [&] {
        return soon([&, from = player.time()] { return player.time() > from + 0.5; }) && player.isPlaying();
    };
    player.play();
    EXPECT_TRUE(goesOn());
    // A stopped process neither answers nor closes its connections, while those of a killed one
    // are closed. After either, seek(0) checks that playing can also start anew.
    server.signal(SIGSTOP);
    EXPECT_TRUE(goesOn());
    server.signal(SIGCONT);
    player.seek(0);
    EXPECT_TRUE(goesOn());
    server.signal(SIGKILL);
    EXPECT_TRUE(goesOn());
    player.seek(0);
    EXPECT_TRUE(goesOn());
}

TEST_F(Playing, LoopsInline)
{
    const QString clip = makeClip(path("a.mp4"), {.size = {240, 180}, .seconds = 0.5});
    show("InlineVideo { width: 120; height: 90; muted: true; url: " + quoted(clip) + "}", "import Pelora.Preview");
    Player &loop = shownPlayer();
    int laps = 0;
    // A lap is a time less than the one before it; before keeps the last time between calls, which
    // is why the lambda is mutable.
    QObject::connect(
        &loop, &Player::timeChanged, [&, before = 0.]() mutable { laps += std::exchange(before, loop.time()) > loop.time(); });
    EXPECT_TRUE(soon([&] { return laps >= 2; }));
    loop.setMuted(false);
    EXPECT_TRUE(soon([&] { return laps >= 4; }));
    EXPECT_TRUE(QSignalSpy(&loop, &Player::pictureChanged).wait(30'000));
    EXPECT_EQ(loop.picture().size(), QSize(120, 90));
    EXPECT_EQ(quartersOf(window->grabWindow().copy(0, 0, 120, 90)), "rgbw");
    window->hide();
    EXPECT_TRUE(soon([&] { return !loop.isPlaying(); }));
}

TEST_F(Playing, HasNoControlsWhileItIsBare)
{
    const QByteArray view = "PlayerView { x: 90; y: 90; width: 400; height: 300; bare: true; player: Player { url: "
        + quoted(makeCountingClip(path("a.mp4"))) + "}";
    show(view + "}", "import Pelora.Preview");
    hand().item("Play");

    show(view + "large: true }", "import Pelora.Preview");
    // The pointer starts outside the view, which begins at 90, 90. Arriving in it shows no
    // controls while it is large and bare; the next move inside does.
    QTest::mouseMove(window.get(), {50, 50});
    hand().item("Clip");
    QTest::mouseMove(window.get(), {100, 100});
    EXPECT_TRUE(soon([&] { return !shownPlayer().picture().isNull(); }));
    EXPECT_FALSE(hand().shows("Play"));
    QTest::mouseMove(window.get(), {110, 100});
    hand().item("Play");

    show(view + "large: true }", "import Pelora.Preview");
    // Starts 0.1 s before the end, so that it is soon over and the controls come without another
    // move of the pointer.
    shownPlayer().seek(1.9);
    shownPlayer().play();
    hand().item("Play");
}

TEST(SoundStage, HasItsClockAndColours)
{
    // Parts of a second are dropped and hours stay minutes: 3725 s is 62 × 60 + 5.
    EXPECT_EQ(Player::clock(65.9), "1:05");
    EXPECT_EQ(Player::clock(3725), "62:05");
    EXPECT_EQ(Player::clock(-3), "0:00");
    EXPECT_EQ(Player::clock(qInf()), "0:00");
    EXPECT_EQ(SoundStage::colour(-0.5), SoundStage::colour(qQNaN()));
    EXPECT_EQ(SoundStage::colour(0.25).name(), QColor::fromRgbF(0.749F, 0.4255F, 0.751F).name());
    EXPECT_EQ(SoundStage::colour(2).name(), QColor::fromRgbF(1, 0.7F, 0.36F).name());
}

TEST(SoundTransport, KeepsTheLatestStart)
{
    SoundTransport transport;
    const QSignalSpy changes(&transport, &SoundTransport::playingChanged);
    const QUuid a = QUuid::createUuid();
    const QUuid b = QUuid::createUuid();
    // Of these six reports three change something: the first start of a, the start of b, and the
    // stop of b. The stop of a comes when b has taken its place, and is ignored.
    transport.report(a, false);
    transport.report(a, true);
    transport.report(a, true);
    transport.report(b, true);
    transport.report(a, false);
    EXPECT_EQ(transport.playing(), b);
    transport.report(b, false);
    EXPECT_FALSE(transport.playing());
    EXPECT_EQ(changes.size(), 3);
}

TEST_F(Playing, ScrubsASoundOnItsStage)
{
    const QString sound = makeSound(path("a.wav"), {.seconds = 300, .rate = 8000});
    show("SoundStage { anchors.fill: parent; focus: true; caption: 'Rain'; url: " + quoted(sound) + "}", "import Pelora.Preview");
    Player &stage = shownPlayer();
    hand().item("Sound, 5:00 long");
    EXPECT_TRUE(hand().vanishes("Working"));
    EXPECT_FALSE(hand().shows("Rain"));
    hand().key(Qt::Key_Space);
    EXPECT_FALSE(stage.isPlaying());

    // x 300 is halfway along the track, so it stands for 150 of 300 s. While the button is down
    // the label tells the place; the release seeks.
    QTest::mousePress(window.get(), Qt::LeftButton, {}, {300, 180});
    hand().item("2:30");
    EXPECT_EQ(stage.time(), 0);
    QTest::mouseRelease(window.get(), Qt::LeftButton, {}, {300, 180});
    EXPECT_EQ(stage.time(), 150);

    QAccessibleInterface *track = QAccessible::queryAccessibleInterface(&hand().item("Position"));
    // A step is 15 s, from 2:30 to 2:45; below, two steps back and one forward lead to 150 s
    // again.
    track->actionInterface()->doAction(QAccessibleActionInterface::increaseAction());
    EXPECT_EQ(track->text(QAccessible::Description), "2:45 of 5:00");
    hand().key(Qt::Key_Tab); // to the button, and on
    hand().key(Qt::Key_Tab);
    for (const Qt::Key key : {Qt::Key_Left, Qt::Key_Left, Qt::Key_Right})
        hand().key(key);
    EXPECT_EQ(stage.time(), 150);

    // Dragged beyond its end while it plays, it ends, and stands at its start again.
    hand().click("Play");
    hand().press("Position");
    QTest::mouseMove(window.get(), {599, 10});
    EXPECT_TRUE(stage.isPlaying());
    QTest::mouseRelease(window.get(), Qt::LeftButton, {}, {599, 10});
    hand().item("Play");
    EXPECT_EQ(stage.time(), 0);
    EXPECT_FALSE(SoundTransport::shared().playing());

    stage.parent()->setProperty("url", QUrl::fromLocalFile(path("missing.wav")));
    hand().item("Sound, 0:00 long");
    EXPECT_TRUE(hand().vanishes("Working"));
    hand().item(stage.failure());
}
