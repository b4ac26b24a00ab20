/*
 * Drives the join sheet by mouse and keyboard on freshly made media, then decodes the joined file
 * with FFmpeg and checks its samples or frames. Each test adds its sources, opens the sheet
 * through open(), edits the list by hand and takes the result from made(). One covers sounds with
 * pauses between them, the other clips laid end to end. Both keep the bytes of a source from
 * before the join and compare them at the end, so a join that wrote into that source would fail.
 */
#include "app/tool_sheet_test.h"
#include "support/media_files.h"
#include "support/playing.h"

#include <algorithm>

namespace {

class Joining : public ToolSheetTest {
protected:
    void open(const QList<QUuid> &ids) const { services.sheets.setClipTool(ClipTool{ClipTool::join, ids}); }
    // The form is split at single spaces, so an option in it can't contain a space.
    QByteArray decoded(const Asset &asset, const QString &form) const
    {
        runFfmpeg(QStringList{"-i", file(asset.id)} << form.split(' ') << path("decoded"));
        return Folder(folder.path()).read("decoded");
    }
};

} // namespace

TEST_F(Joining, SoundsBecomeOneWithPausesBetween)
{
    QList<QUuid> ids;
    for (const auto &[name, seconds, volume] : {std::tuple("loud.wav", 2., 0.5), {"low.wav", 1., 0.05}, {"middle.wav", 1., 0.2}})
        ids << add(makeSound(path(name), {.seconds = seconds, .volume = volume, .rate = 48'000}));
    const QByteArray before = bytes(ids[0]);

    open({ids[0]});
    hand().item("Join with Other Sounds");
    hand().type("M"); // the search has the keyboard
    hand().click("middle-001.wav");
    hand().type("x");
    hand().item("No sounds match.");
    hand().key(Qt::Key_Backspace);
    hand().key(Qt::Key_Backspace);
    hand().click("low-001.wav");
    hand().click("Add 2 Sounds");
    hand().item("3 sounds · about 4.0 seconds");

    hand().click("Play");
    hand().click("Stop");
    // Puts low before middle, so the order of the list and not that of adding decides the result.
    hand().click("Play earlier"); // that of the last row
    hand().item("2. low-001.wav");
    hand().click("Between sounds, Nothing, back to back");
    hand().click("A pause (1 s)");
    hand().item("3 sounds · about 6.0 seconds");
    hand().key(Qt::Key_Return);

    const Asset &sound = made();
    EXPECT_EQ(sound.filename(), "loud-001-joined-001.m4a");
    EXPECT_EQ(lineage(sound), "joinedFrom loud-001.wav, joinedFrom low-001.wav, joinedFrom middle-001.wav");
    EXPECT_NEAR(sound.duration.value_or(0), 6, 0.03);
    const QByteArray samples = decoded(sound, "-ac 1 -ar 48000 -f f32le");
    const auto loudest = [&](double from) {
        const float *first = reinterpret_cast<const float *>(samples.constData()) + int(from * 48'000);
        return *std::max_element(first, first + 4800);
    };
    // With 1 s pauses the sounds lie at 0–2, 3–4 and 5–6 s. Each time starts a window of 4800
    // samples, or 0.1 s, well inside one sound or pause.
    for (const auto &[time, volume] : {std::pair(1., 0.5), {2.4, 0.}, {3.4, 0.05}, {4.4, 0.}, {5.4, 0.2}})
        EXPECT_NEAR(loudest(time), volume, 0.02) << "at " << time;
    EXPECT_EQ(bytes(ids[0]), before);
    hand().item("Pause");
}

TEST_F(Joining, ClipsFollowEachOther)
{
    const QUuid counting = add(makeCountingClip(path("a.mp4")));
    const QByteArray before = bytes(counting);
    open({counting, add(makeCountingClip(path("b.mp4"))), add(makeClip(path("c.mp4"))),
        add(makeClip(path("d.mp4"), {.seconds = 2}))});
    hand().item("4 clips · about 7.0 seconds");

    // A double click leaves out only one.
    const QQuickItem &last = hand().item("Leave out of the join");
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, last.mapToScene({last.width() / 2, last.height() / 2}).toPoint());
    hand().item("3 clips · about 5.0 seconds");
    hand().click("Leave out of the join");
    hand().item("2 clips · about 4.0 seconds");
    hand().click("Join Clips");

    const Asset &clip = made();
    EXPECT_EQ(lineage(clip), "joinedFrom a-001.mp4, joinedFrom b-001.mp4");
    EXPECT_NEAR(clip.duration.value_or(0), 4, 0.05);
    const QByteArray greys = decoded(clip, "-vsync passthrough -vf scale=1:1,format=gray -f rawvideo");
    ASSERT_EQ(greys.size(), 100);
    // Each frame is scaled to one grey byte, so 100 bytes are 50 frames from each clip. Rising
    // greys show their order, and frame + 50 matching frame shows that the second clip starts
    // anew.
    for (int frame = 1; frame < 50; ++frame) {
        EXPECT_GT(quint8(greys[frame]), quint8(greys[frame - 1])) << frame;
        EXPECT_NEAR(quint8(greys[frame + 50]), quint8(greys[frame]), 2) << frame;
    }
    EXPECT_EQ(bytes(counting), before);
}
