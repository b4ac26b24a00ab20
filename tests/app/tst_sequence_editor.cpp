/*
 * Builds a film in the sequence editor by mouse and keyboard, produces it, and measures the file
 * that comes out. The clips are plain greys and the sounds plain tones, so one pixel tells which
 * clip is showing and the loudest sample tells which sounds are playing. The steps build on each
 * other: each length shown confirms one edit before the next begins, and the measurements rest on
 * the final arrangement.
 */
#include "app/tool_sheet_test.h"
#include "model/sequence.h"
#include "support/media_files.h"

#include <QProcess>

#include <cmath>

namespace {

class EditingASequence : public ToolSheetTest {
protected:
    // Two seconds of one grey, with a quiet tone.
    QUuid addClip(const QString &name, int grey)
    {
        // geq sets the luma to the given grey and both chroma planes to 128, which is no colour.
        // The tests compare these luma values with the film's.
        const QString look = u"-f lavfi -i color=s=64x48:r=25:d=2,format=yuv420p,geq=%1:128:128 "_s.arg(grey);
        return addMade(name, look + u"-f lavfi -i aevalsrc=0.2*sin(3000*t):s=48000:d=2"_s);
    }
    QUuid addSound(const QString &name, double seconds, double volume)
    {
        return addMade(name, u"-f lavfi -i aevalsrc=%1*sin(5000*t):s=48000:d=%2"_s.arg(volume).arg(seconds));
    }
    QUuid addMade(const QString &name, const QString &arguments)
    {
        // Arguments are split at each space, so none may contain one. The path comes last, where
        // ffmpeg expects its output.
        runFfmpeg(arguments.split(u' ') << path(name));
        return add(path(name));
    }

    const ClipSequence &sequence() const { return *services.store.tables().sequences.rows().first(); }
    // "b a-0.5": which clips play, and where each begins
    std::string clips() const
    {
        QStringList clips;
        for (const SequenceClip &clip : sequence().clips()) {
            const QString from = clip.start > 0 ? u"-%1"_s.arg(clip.start) : QString();
            // Import numbers the files, so “dawn-001.mp4” is cut at its first dash to “dawn”; a
            // clip that starts at one second becomes “dawn-1”.
            clips.append(item(clip.assetID).filename().section(u'-', 0, 0) + from);
        }
        return clips.join(u' ').toStdString();
    }
    QPoint middle(const QString &name) const
    {
        const QQuickItem &shown = hand().item(name);
        return shown.mapRectToScene(shown.boundingRect()).center().toPoint();
    }
    void drag(const QString &name, const std::function<QPoint()> &to) const
    {
        const QPoint from = middle(name);
        // The target is worked out before the press, while everything still lies where it was.
        const QPoint target = to();
        hand().press(name);
        // Moves in three steps, the last right on the target, so that the pointer is seen to
        // travel before it is released.
        for (const double share : {0.2, 0.6, 1.})
            QTest::mouseMove(session.window(), from + (target - from) * share);
        QTest::mouseRelease(session.window(), Qt::LeftButton, {}, target);
    }

    QByteArray decoded(const Asset &asset, const QString &form) const
    {
        // The form stands between input and output, so its options apply to what is written.
        runFfmpeg(QStringList{u"-i"_s, file(asset.id)} << form.split(u' ') << path(u"decoded"_s));
        return Folder(folder.path()).read(u"decoded"_s);
    }
    std::string probed(const Asset &asset) const
    {
        QProcess probe;
        probe.start(u"ffprobe"_s,
            {u"-v"_s, u"error"_s, u"-show_entries"_s, u"stream=codec_name,width,height,r_frame_rate"_s, u"-of"_s, u"csv=p=0"_s,
                file(asset.id)});
        probe.waitForFinished(-1);
        // ffprobe writes a line for each stream; simplified() joins them with a space. Sound has
        // no frame rate and shows 0/0.
        return probe.readAllStandardOutput().simplified().toStdString();
    }
};

} // namespace

TEST_F(EditingASequence, ClipsAndSoundsBecomeAFilmByHand)
{
    session.window()->resize(1360, 1000);
    addClip("dawn.mp4", 60);
    addClip("noon.mp4", 200);
    hand().click("dawn-001.mp4");
    hand().key(Qt::Key_A, Qt::ControlModifier);
    // The right click keeps what Ctrl+A selected, hence the “2 Clips” in the menu.
    hand().click("dawn-001.mp4", Qt::RightButton);
    hand().click("New Sequence from 2 Clips");
    hand().item("Length 4.0 s");
    EXPECT_EQ(clips(), "dawn noon");

    addClip("dusk.mp4", 120);
    hand().click("Add Clip");
    hand().click("dusk-001.mp4");
    hand().item("1 chosen");
    hand().key(Qt::Key_Return);
    hand().item("Length 6.0 s");

    hand().click("Clip 1, 2.0 s");
    hand().click("Trim Clip");
    hand().item("Plays 2.0 s of 2.0 s.");
    // The middle of a clip of two seconds is 1.0 s, so half of it is left and the film shrinks
    // from 6 to 5 seconds.
    hand().click("Start"); // in the middle
    hand().item("Plays 1.0 s of 2.0 s.");
    hand().key(Qt::Key_Return);
    hand().item("Length 5.0 s");
    EXPECT_EQ(clips(), "dawn-1 noon dusk");

    // Trimming has changed the first clip's label, which is how the target is found.
    drag("Clip 3, 2.0 s", [&] { return middle("Clip 1, 1.0 s, plays part of the clip"); });
    hand().item("Clip 1, 2.0 s");
    EXPECT_EQ(clips(), "dusk dawn-1 noon");
    hand().click("Clip 3, 2.0 s", Qt::RightButton);
    hand().click("Play Twice");
    hand().item("Length 7.0 s");
    hand().click("Clip 3, 2.0 s");
    // Playing noon twice made 2 + 1 + 2 + 2 = 7 seconds. End goes to the last clip, so Delete
    // takes the copy and the order is as before.
    hand().key(Qt::Key_End);
    hand().key(Qt::Key_Delete);
    hand().item("Length 5.0 s");
    EXPECT_EQ(clips(), "dusk dawn-1 noon");
    hand().click("Between clips, Cut");
    hand().click("Crossfade");
    // Both cuts become crossfades of half a second, and each overlap shortens the film: 5 − 2 ×
    // 0.5 = 4.
    hand().item("Length 4.0 s");

    addSound("music.wav", 1.5, 0.5);
    addSound("voice.wav", 0.5, 0.3);
    hand().click("Add Sound");
    hand().click("music-001.wav");
    hand().click("voice-001.wav");
    hand().click("Add 2");
    drag("Start of voice-001.wav", [&] { return middle("Start of voice-001.wav") + QPoint(60, 0); });
    hand().click("Volume of music-001.wav"); // in the middle
    hand().click("Clips' own sound, Full");
    hand().click("Quieter");
    hand().item("Clips' own sound, Quieter");
    // Where the drag and the click land depends on the layout, so the checks of the sound below
    // reckon with these stored values.
    const QList<SequenceSound> beds = sequence().sounds();
    ASSERT_EQ(beds.size(), 2);
    EXPECT_GT(beds[1].at, 1.6);
    EXPECT_NEAR(beds[0].volume, 0.5, 0.1);

    // It goes on while the user is elsewhere.
    hand().click("Produce Sequence");
    hand().click("Sequences");
    hand().click("Sequence 1");
    hand().click("Open Result");
    hand().item("Back to Sequence");
    const Asset &film = item(services.state.mode().id);
    EXPECT_EQ(film.filename(), "Sequence-1-001.mp4");
    EXPECT_EQ(lineage(film),
        "joinedFrom dusk-001.mp4, joinedFrom dawn-001.mp4, joinedFrom noon-001.mp4, soundFrom music-001.wav, soundFrom "
        "voice-001.wav");
    EXPECT_EQ(probed(film), "h264,64,48,25/1 aac,0/0");

    const QByteArray greys = decoded(film, "-vf format=gray,crop=2:2,scale=1:1 -f rawvideo");
    // Each frame is reduced to one grey byte, so four seconds at 25 frames give about 100 bytes.
    ASSERT_NEAR(greys.size(), 4.0 * 25, 1);
    // Video luma runs from 16 to 235 but the decoded grey from 0 to 255: 120 becomes 104 × 255 /
    // 219, about 121.
    const auto grey = [](double luma) { return (luma - 16) * 255 / 219; };
    // Dusk (120) fades into dawn (60) from 1.5 to 2 s, and dawn into noon (200) from 2 to 2.5 s.
    // At 1.76 s the first fade is 52% done: 120 × 0.48 + 60 × 0.52 is about 88.
    for (const auto &[time, luma] : {std::pair(0.8, 120.), {1.76, 88.}, {2., 62.}, {2.24, 130.}, {3.6, 200.}})
        EXPECT_NEAR(quint8(greys[int(time * 25)]), grey(luma), 10) << "at " << time;

    const QByteArray samples = decoded(film, "-ac 1 -ar 48000 -f f32le");
    const auto loudest = [&](double time) {
        const float *first = reinterpret_cast<const float *>(samples.constData()) + int(time * 48'000);
        // 4800 samples are a tenth of a second, dozens of periods of either tone, so the peak is
        // sure to be among them.
        return *std::max_element(first, first + 4800);
    };
    // The clips' tone of 0.2, at the 0.35 that “Quieter” stands for, leaves 0.07. It lies under
    // the music at 0.7 s, under the voice after that, and is alone at 3.7 s.
    const double own = 0.2 * 0.35;
    EXPECT_NEAR(loudest(0.7), 0.5 * beds[0].volume + own, 0.03);
    EXPECT_NEAR(loudest(beds[1].at + 0.2), 0.3 + own, 0.03);
    EXPECT_NEAR(loudest(3.7), own, 0.02);

    QStringList steps;
    for (const LibraryEdit &step : services.store.library()->history().undo())
        steps.append(step.name);
    // Imports were made between the edits and are not what is tested. What remains is one step for
    // each edit by hand, even where it changed both transitions, and none for producing.
    steps.removeAll(u"Import Media"_s);
    EXPECT_EQ(steps.join(u", ").toStdString(),
        "New Sequence, Add Clip, Trim Clip, Move Clip, Repeat Clip, Remove Clip, Change Transition, Add Sounds, Move Sound, "
        "Sound Volume, Clip Sound");
}
