/*
 * Trims sounds and clips and lays a sound under a clip, then measures the new files. The fixture
 * makes its media with ffmpeg or helpers whose content shows where a cut fell: silence before a
 * tone, or frames that carry their number. A test opens a sheet directly through the services,
 * moves handles by mouse, saves, and takes the result from made(). It also compares the source's
 * bytes with those from before, since the tools must leave the original alone.
 */
#include "app/tool_sheet_test.h"
#include "audio/trim_sheet.h"
#include "media/waveform.h"
#include "preview/player_picture.h"
#include "support/media_files.h"
#include "support/playing.h"

#include <QSignalSpy>

namespace {

class Trimming : public ToolSheetTest {
protected:
    // An item from a file that the ffmpeg command makes.
    QUuid add(const char *name, const char *arguments)
    {
        const QString file = path(QLatin1String(name));
        runFfmpeg(QString::fromLatin1(arguments).split(u' ') << file);
        return ToolSheetTest::add(file);
    }

    // Drags something by this many pixels.
    void drag(const char *name, qreal distance) const
    {
        const QQuickItem &dragged = hand().item(QLatin1String(name));
        // The centre is taken before the press, because the handle moves during the drag and would
        // shift the target.
        const QPointF from = dragged.mapRectToScene(dragged.boundingRect()).center();
        hand().press(QLatin1String(name));
        // Moves in two steps, so that the item sees a movement on the way and not just a jump to
        // the end.
        for (const double share : {0.3, 1.})
            QTest::mouseMove(session.window(), (from + QPointF(distance * share, 0)).toPoint());
        QTest::mouseRelease(session.window(), Qt::LeftButton, {}, (from + QPointF(distance, 0)).toPoint());
    }
};

} // namespace

TEST_F(Trimming, ASoundIsCutWhereItsHandlesAre)
{
    // Silence for 30 s, then a tone up to 60 s. The backslashes keep ffmpeg from reading the
    // commas in the expression as separators between filters.
    const QUuid id = add("Birds.wav", "-f lavfi -i aevalsrc=if(gt(t\\,30)\\,0.5*sin(3000*t)\\,0):s=8000:d=60");
    const QByteArray before = bytes(id);
    services.sheets.setClipTool(ClipTool{ClipTool::trim, {id}});
    hand().item("End 1:00.00");
    // Nothing has been cut yet, so there is nothing to save.
    EXPECT_FALSE(hand().item("Save Trimmed Sound").isEnabled());

    // Half the track's width is half of the 60 s, which puts the start at 0:30.
    drag("Start", hand().item("Start").parentItem()->width() / 2);
    hand().item("Start 0:30.00");
    hand().click("Fade in, None");
    hand().item("3 s");
    hand().key(Qt::Key_Escape); // closes only the menu
    hand().click("Fade in, None");
    hand().click("3 s");
    hand().item("Fade in, 3 s");
    hand().click("Play Selection");
    hand().click("Stop");
    // Leaves the selection playing, so that Return has to save while the sound runs.
    hand().click("Play Selection");
    hand().item("Stop");
    hand().key(Qt::Key_Return);

    const Asset &sound = made();
    EXPECT_EQ(sound.filename(), "Birds-001-trimmed-001.m4a");
    EXPECT_EQ(lineage(sound), "trimmedFrom Birds-001.wav");
    EXPECT_NEAR(sound.duration.value_or(0), 30, 0.2);
    // 60 levels over 30 s are 0.5 s each. The fade of 3 s covers levels 0 to 5, so the first is
    // low, and levels 6 to 55 must be at full strength. Silence among them would mean a cut in the
    // wrong place.
    const QList<float> levels = Waveform::levels(file(sound.id), 60);
    EXPECT_LT(levels[0], 0.3);
    for (const float level : levels.mid(6, 50))
        EXPECT_GT(level, 0.8);
    EXPECT_EQ(bytes(id), before);
    hand().item("Pause");
    EXPECT_TRUE(vanishes("Trim Sound"));
}

TEST_F(Trimming, AClipKeepsTheFramesThatTheSheetShows)
{
    session.root().inspector()->setVisible(false); // it plays the inspected item, too
    const QUuid id = waited(services.import.importOne(makeCountingClip(folder.filePath("Walk.mp4")), {}));
    const QByteArray before = bytes(id);
    services.sheets.setClipTool(ClipTool{ClipTool::trim, {id}});
    hand().item("0:02.00");
    EXPECT_FALSE(hand().item("Save Trimmed Clip").isEnabled());
    const Player &player = *findItem<PlayerPicture>(session.window()->contentItem())->player();
    // Waits, since the player needs time to decode the frame it was sent to. The number is read
    // from the picture itself.
    const auto shows = [](const Player &shown, int frame) { return soon([&] { return frameNumber(shown.picture()) == frame; }); };

    hand().key(Qt::Key_Space);
    EXPECT_TRUE(player.isPlaying());
    // The click lands in the middle of the 2 s clip and moves the start to 1 s, which is frame 25
    // at 25 frames a second.
    hand().click("Start");
    hand().item("0:01.00");
    EXPECT_TRUE(shows(player, 25));
    drag("End", 60); // from the middle, where the slider's handle jumps to the pointer
    const double end = qobject_cast<TrimSheet *>(services.sheets.tool().view)->end();
    EXPECT_GT(end, 1.1);
    EXPECT_LT(end, 1.6);
    // With an end of 1.2 s, 1.199 * 25 is 29.975, so frame 29 is the last. Without the small
    // subtraction it would be frame 30, which begins at 1.2 s.
    const int last = int((end - 0.001) * 25); // a frame that begins at the end isn't kept
    EXPECT_TRUE(shows(player, last));
    const QSignalSpy begunAndStopped(&player, &Player::playingChanged);
    hand().click("Play Selection");
    // Two changes: playing begins, and it stops by itself at the end of the selection.
    EXPECT_TRUE(soon([&] { return begunAndStopped.size() == 2; }));
    EXPECT_TRUE(shows(player, last));
    hand().click("Save Trimmed Clip");

    const Asset &clip = made();
    EXPECT_EQ(clip.filename(), "Walk-001-trimmed-001.mp4");
    EXPECT_EQ(lineage(clip), "trimmedFrom Walk-001.mp4");
    Player written;
    written.setRoom({64, 48});
    written.setUrl(QUrl::fromLocalFile(file(clip.id)));
    // The new clip must begin with frame 25 of the source. It is shorter than 2 s, so seeking to 2
    // goes past its end and shows its last frame.
    written.seek(0);
    EXPECT_TRUE(shows(written, 25));
    written.seek(2);
    EXPECT_TRUE(shows(written, last));
    EXPECT_EQ(bytes(id), before);
    EXPECT_TRUE(vanishes("Trim Clip"));
}

TEST_F(Trimming, ASoundIsLaidUnderTheClipThatIsChosen)
{
    const QUuid clip = waited(services.import.importOne(makeCountingClip(folder.filePath("Walk.mp4")), {}));
    const QUuid sound = waited(services.import.importOne(makeSound(folder.filePath("Rain.wav")), {}));
    const QByteArray before = bytes(clip);
    // Opened from the sound's side, so the sheet still has to be told which clip to use.
    services.sheets.setClipTool(ClipTool{ClipTool::layUnder, {sound}});
    hand().click("Walk-001.mp4");
    hand().click("Keep the clip’s own sound underneath, quieter");
    hand().key(Qt::Key_Return);

    const Asset &laid = made();
    EXPECT_EQ(laid.filename(), "Walk-001-with-sound-001.mp4");
    EXPECT_EQ(lineage(laid), "editedFrom Walk-001.mp4, soundFrom Rain-001.wav");
    // The clip decides the length of the result, not the sound.
    EXPECT_NEAR(laid.duration.value_or(0), 2, 0.05);
    // 20 levels over 2 s are 0.1 s each. Level 5, at about 0.5 s, has the added sound at full
    // strength; at level 15, about 1.5 s, only the clip's quieter sound is left.
    const QList<float> levels = Waveform::levels(file(laid.id), 20);
    EXPECT_GT(levels[5], 0.8);
    EXPECT_LT(levels[15], 0.3);
    EXPECT_GT(levels[15], 0.02); // its own, underneath
    EXPECT_EQ(bytes(clip), before);
    EXPECT_TRUE(vanishes("Add to Clip"));
}
