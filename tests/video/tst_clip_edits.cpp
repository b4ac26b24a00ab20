/*
 * Runs clip edits and sequence rendering on small generated media and decodes the results to see
 * what they hold. Frames carry their number as a shade of grey and sounds have known levels, so a
 * test can tell which frames survived, in what order, and what is heard when. The sequence tests
 * store clips and sounds as JSON in a ClipSequence, then compare the planned timeline or export it
 * to a real clip. Lineage, usage and the number of assets show what an edit recorded or, after a
 * failure, that it left nothing behind.
 */
#include "base/json.h"
#include "intake/local_media_test.h"
#include "model/sequence.h"
#include "video/clip_edits.h"
#include "video/sequence_render.h"

using namespace std::chrono_literals;

namespace {

class ClipEditsTest : public LocalMediaTest {
protected:
    using Numbers = std::vector<int>;

    // Each frame is a grey that tells its number, up to 50.
    QUuid addClip(const QString &name, int first, int frames, const QString &rate = "25", const QString &sound = {},
        const QString &size = "64x48")
    {
        // N counts from 0, so a frame gets the luma 20 + 4 * (N + first): with first = 10 the
        // opening frame has 60. The chroma of 128 keeps it grey. The sound text is further
        // arguments appended to the same command.
        const QString pictures = QString("-f lavfi -i color=s=%1:r=%2,format=yuv420p,trim=end_frame=%3,geq=20+4*(N+%4):128:128 ")
                                     .arg(size, rate, QString::number(frames), QString::number(first));
        return add(name, MediaType::video, pictures + sound);
    }
    Numbers frames(const QUuid &id) const
    {
        Numbers numbers;
        // One pixel is kept from a frame, so one byte is one frame. Grey has the full range, and
        // 219 / 255 takes it back to luma above black, which is 4 + 4 * number. Frame 18 has luma
        // 92, reads as grey 88, and (75.6 - 4) / 4 rounds to 18. The cast to quint8 matters where
        // char is signed, since bright values would turn negative.
        for (const char grey : decoded(id, "-vsync passthrough -vf crop=2:2,format=gray,crop=1:1 -f rawvideo"))
            numbers.push_back(int(std::lround((quint8(grey) * 219 / 255. - 4) / 4)));
        return numbers;
    }
    // As if `next` were animated from the last frame of `clip`.
    void carryOn(const QUuid &clip, const QUuid &next)
    {
        // extractFrame records that the frame is from the clip; the link added here leads from
        // that frame to the next clip. Both are needed to make a continuation.
        insert(AssetRelationship(waited(edits.extractFrame(clip, ClipFrame::last)), next, RelationshipType::imageToVideo));
    }
    QString fileOf(const QUuid &id) const { return store.library()->workspace().absolute(asset(id).localFilePath); }

    LocalMedia local{store};
    ClipEdits edits{local};
};

class SequenceRenderTest : public ClipEditsTest {
protected:
    static SequenceClip entry(const QUuid &clip, double start = 0, std::optional<double> end = {})
    {
        // A fresh id for the entry lets the same clip stand in a sequence twice and still be told
        // apart in the starts. Without an end, the entry runs to the end of its clip.
        return {QUuid::createUuid(), clip, start, end};
    }
    QCoro::Task<SequenceRender> render(const QList<SequenceClip> &clips, const QList<SequenceSound> &beds = {})
    {
        // Both lists are replaced on each call, so beds left out are cleared. The transition and
        // the volume are not touched and carry over from earlier in the test.
        sequence.clipsData = encodeJson(clips);
        sequence.soundsData = encodeJson(beds);
        return renderSequence(local, store.tables(), sequence);
    }

    ClipSequence sequence;
};

} // namespace

TEST_F(ClipEditsTest, ATrimKeepsItsFramesAndItsSound)
{
    const QUuid clip = addClip("beach.mov", 0, 25, "25", tone(1) + "-af volume=0:enable=gt(t\\,0.88)");
    // At 25 frames a second, 0.72 s is frame 18, and the end at 7 s is pulled back to the clip's
    // end, giving frames 18 to 24. The source falls silent at 0.88 s, which is 0.16 s into the
    // trimmed clip, so 0.1 is loud and 0.24 is silent.
    const Asset &made = asset(waited(edits.trimClip(clip, 0.72, 7)));
    EXPECT_EQ(made.localFilePath, "Inbox/generated/beach-trimmed-001.mp4");
    EXPECT_EQ(made.type(), MediaType::video);
    EXPECT_EQ(frames(made.id), Numbers({18, 19, 20, 21, 22, 23, 24}));
    expectLevels(made.id, {0.1, 0.24}, {50, 0});
    EXPECT_EQ(lineage(made.id), "trimmedFrom beach.mov");
    // A start before the clip counts as 0, and 0.2 s at 25 frames a second makes five frames.
    EXPECT_EQ(frames(waited(edits.trimClip(clip, -1, 0.2))), Numbers({0, 1, 2, 3, 4}));
    EXPECT_EQ(usage, QStringList(2, "clip.trim"));
    expectWhole();
}

TEST_F(ClipEditsTest, SavesAFrame)
{
    const QUuid clip = addClip("walk.mp4", 10, 20);
    // The clip gets the id of a project that doesn't exist. The frame must come out with no
    // project instead of inheriting that id.
    store.library()->edit([&](Edit &edit) { edit.set(&asset(clip), &Asset::projectID, std::optional(QUuid::createUuid())); });
    for (const ClipFrame which : {ClipFrame::first, ClipFrame::last}) {
        const bool last = which == ClipFrame::last;
        const Asset &frame = asset(waited(edits.extractFrame(clip, which)));
        EXPECT_EQ(frame.localFilePath, QString("Inbox/generated/walk-%1-frame-001.png").arg(last ? "last" : "first"));
        EXPECT_EQ(frame.projectID, std::nullopt) << "its project is gone";
        EXPECT_EQ(frame.type(), MediaType::image);
        EXPECT_EQ(frame.width, 64);
        EXPECT_EQ(frames(frame.id), Numbers{last ? 29 : 10});
        EXPECT_EQ(lineage(frame.id), "frameOf walk.mp4");
    }
    // Saving a frame is not counted as usage, unlike the trims and joins.
    EXPECT_EQ(usage, QStringList());
    expectWhole();
}

TEST_F(ClipEditsTest, AJoinLeavesOutTheFrameThatAContinuationRepeats)
{
    const QUuid a = addClip("a.mp4", 0, 4);
    // The second clip begins with number 3, the last frame of the first one, as a real
    // continuation would.
    const QUuid b = addClip("b.mp4", 3, 3);
    const QUuid other = addClip("other.mp4", 40, 1);
    carryOn(a, b);
    // Smoothing drops one frame, so 4 + 3 frames become 6. Without it the 3 is there twice.
    const QUuid smooth = waited(edits.joinClips({a, b}, true));
    EXPECT_EQ(frames(smooth), Numbers({0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(asset(smooth).filename(), "a-joined-001.mp4");
    EXPECT_EQ(lineage(smooth), "joinedFrom a.mp4, joinedFrom b.mp4");
    EXPECT_EQ(frames(waited(edits.joinClips({a, b}, false))), Numbers({0, 1, 2, 3, 3, 4, 5}));
    // With another clip in between, the two no longer touch, so the 3 at the start of the last
    // clip stays.
    EXPECT_EQ(frames(waited(edits.joinClips({a, other, b}, true))), Numbers({0, 1, 2, 3, 40, 3, 4, 5}));
    EXPECT_EQ(usage, QStringList(3, "clip.join"));
    expectWhole();
}

TEST_F(ClipEditsTest, AJoinHasTheFirstSizeTheFastestRateAndSoundInStep)
{
    const QUuid shortSound = addClip("a.mp4", 0, 5, "10", tone(0.2), "48x64");
    const QUuid mute = addClip("b.mp4", 10, 15, "30");
    const QUuid last = addClip("c.mp4", 30, 5, "10", tone(0.5, 0.2));
    // Three clips of half a second make 1.5 s, which is 45 frames at the fastest rate, 30. The
    // first sound lasts only 0.2 s and the second clip has none, yet the third sound must start at
    // 1 s: silent at 0.96, heard at 1.04. Without silence filling the gaps it would come too
    // early.
    const Asset &made = asset(waited(edits.joinClips({shortSound, mute, last}, true)));
    EXPECT_EQ(QSize(int(made.width), int(made.height)), QSize(48, 64));
    EXPECT_EQ(frames(made.id).size(), 45U);
    expectLevels(made.id, {0.1, 0.3, 0.96, 1.04}, {50, 0, 0, 20});
}

TEST_F(ClipEditsTest, LaysASoundUnderThePictures)
{
    const QUuid clip = addClip("walk.mp4", 0, 25, "25", tone(1));
    const QUuid brief = add("brief.wav", MediaType::audio, tone(0.5, 0.3));
    const QUuid longer = addClip("longer.mp4", 0, 2, "25", tone(3, 0.2));

    // The last argument tells whether the clip's own sound is kept. Here it isn't, so nothing is
    // heard once the half second of brief.wav is over.
    const QUuid replaced = waited(edits.addSound(brief, clip, false));
    EXPECT_EQ(asset(replaced).filename(), "walk-with-sound-001.mp4");
    EXPECT_EQ(lineage(replaced), "editedFrom walk.mp4, soundFrom brief.wav");
    EXPECT_EQ(frames(replaced), frames(clip));
    expectLevels(replaced, {0.25, 0.75}, {30, 0});
    // At 0.75 s only the clip's own sound is left, lowered from 50 to 17. At 0.25 s the new sound
    // adds its 30, which makes 47.
    expectLevels(waited(edits.addSound(brief, clip, true)), {0.25, 0.75}, {47, 17});
    // A video can serve as the sound too. Its 3 s are cut where the pictures end, so the new clip
    // still lasts 1 s.
    const QUuid cut = waited(edits.addSound(longer, clip, false));
    expectLevels(cut, {0.95, 1.1}, {20, 0});
    EXPECT_NEAR(asset(cut).duration.value_or(0), 1, 0.03);
    EXPECT_EQ(usage, QStringList(3, "clip.sound"));
    expectWhole();
}

TEST_F(ClipEditsTest, WhatIsRefusedOrFailsLeavesNothing)
{
    const QUuid clip = addClip("mute.mp4", 0, 10);
    const QUuid blind = add("blind.mp4", MediaType::video, tone(0.3));
    const QUuid sound = add("a.wav", MediaType::audio, tone(0.3));
    const QUuid damaged = add("damaged.mp4", MediaType::video, tone(0.3, 0) + "-f u8");
    const QUuid trashed = addClip("trashed.mp4", 0, 1);
    trash(trashed);

    // An asset of the wrong type, one in the trash and an unknown id get the same answer. In
    // addSound the sound is in the trash as well, but the clip is complained about first.
    for (const QUuid &id : {sound, trashed, QUuid()}) {
        EXPECT_EQ(failureOf(edits.trimClip(id, 0, 0)), "Choose a clip to trim.");
        EXPECT_EQ(failureOf(edits.joinClips({clip, id}, true)), "Choose two or more clips to join.");
        EXPECT_EQ(failureOf(edits.addSound(trashed, id, true)), "Choose a clip to add sound to.");
        EXPECT_EQ(failureOf(edits.extractFrame(id, ClipFrame::last)), "Choose a video.");
    }
    // The length counts after the range is cut to the clip, which lasts 0.4 s. So 0.3 to 1 leaves
    // 0.1 s, 5 to 6 leaves nothing, and -0.1 to 0.1 leaves 0.1 s although it spans 0.2.
    for (const auto &[from, to] : {std::pair(0.0, 0.19), {0.3, 1}, {5, 6}, {-0.1, 0.1}})
        EXPECT_EQ(failureOf(edits.trimClip(clip, from, to)), "Keep at least a fifth of a second.") << from;
    EXPECT_EQ(failureOf(edits.joinClips({clip}, true)), "Choose two or more clips to join.");
    EXPECT_EQ(failureOf(edits.joinClips({clip, blind}, true)), "“blind.mp4” has no picture to join.");
    EXPECT_EQ(failureOf(edits.joinClips({clip, damaged}, true)), "This file could not be read.");
    EXPECT_EQ(failureOf(edits.extractFrame(damaged, ClipFrame::first)), "This file could not be read.");
    EXPECT_EQ(failureOf(edits.addSound(trashed, clip, true)), "Choose a sound from your library.");
    EXPECT_EQ(failureOf(edits.addSound(sound, blind, true)), "“blind.mp4” has no picture.");
    EXPECT_EQ(failureOf(edits.addSound(clip, clip, true)), "“mute.mp4” has no sound.");
    store.library()->setBackingUp(true);
    // A sound would be refused as no clip to trim, but a running backup is reported before the
    // choice is looked at.
    EXPECT_EQ(failureOf(edits.trimClip(sound, 0, 0)), backingUp);
    store.library()->setBackingUp(false);

    // These are the five assets added above; the one in the trash keeps its row. One more would be
    // the remains of a failed edit.
    EXPECT_EQ(store.tables().assets.rows().size(), 5);
    expectWhole();
}

TEST_F(SequenceRenderTest, LaysClipsAndBedsOnOneTimeline)
{
    const QUuid clip = addClip("a.mp4", 0, 12, "2", tone(6) + "-shortest");
    const QUuid mute = addClip("mute.mp4", 40, 30, "30000/1001", {}, "48x64");
    const QUuid music = add("music.wav", MediaType::audio, tone(4));
    const QUuid trashed = addClip("trashed.mp4", 0, 5);
    trash(trashed);
    sequence.transition = "crossfade";
    sequence.clipVolume = 1.7;
    // Three entries are dropped: the first for its length of 0.04 s, the one in the trash and the
    // music, which has no place among the pictures. The start at -1 counts as 0.
    const QList<SequenceClip> clips{
        entry(mute, 0, 0.04), entry(clip, -1, 4), entry(trashed), entry(music), entry(mute, 0, 0.6), entry(clip, 1, 5.5)};
    // The first bed stops at 3.5 s of the music, because 6 + 2.5 reaches the end at 8.5. The
    // second starts at 0 and is held at the usual volume. The third has half a second left. The
    // rest give nothing: 0.03 s before the end, after the end, an end before its start, no sound,
    // and in the trash.
    const QList<SequenceSound> beds{{{}, music, 6, 1, {}, 0.6}, {{}, music, -1, 0, 2, 2}, {{}, music, 8, 0, {}, 1},
        {{}, music, 8.47}, {{}, music, 9}, {{}, music, 0, 2, 1}, {{}, mute}, {{}, trashed}};
    const SequenceRender made = waited(render(clips, beds));

    const QString a = fileOf(clip);
    const QString bed = fileOf(music);
    // Neighbours overlap by 0.3 s: the first piece ends at 4 s, so the next begins at 3.7 and ends
    // at 4.3, and the last begins at 4 and ends at 8.5. The size is that of the first entry that
    // is kept, and 30000/1001 becomes 30. Beds that are cut off by the end fade out over up to a
    // second.
    const Timeline expected{.pictures = {{a, 0s, 4s, 0s}, {fileOf(mute), 0s, 600ms, 3700ms}, {a, 1s, 5500ms, 4s}},
        .sounds = {{a, 0s, 4s, 0s, 0s, 300ms}, {a, 1s, 5500ms, 4s, 300ms}, {bed, 1s, 3500ms, 6s, 0s, 1s, 0.6F}, {bed, 0s, 2s},
            {bed, 0s, 500ms, 8s, 0s, 500ms}},
        .length = 8500ms,
        .size = {64, 48},
        .frameRate = 30};
    // The parts are compared before the whole, so that a failure shows which of them differs.
    EXPECT_TRUE(made.timeline.pictures == expected.pictures);
    EXPECT_TRUE(made.timeline.sounds == expected.sounds);
    EXPECT_TRUE(made.timeline == expected);
    EXPECT_EQ(made.starts, (QHash<QUuid, double>{{clips[1].id, 0}, {clips[4].id, 3.7}, {clips[5].id, 4}}));

    sequence.clipVolume = 0;
    EXPECT_TRUE(waited(render(clips)).timeline.sounds.isEmpty());
}

TEST_F(SequenceRenderTest, LeavesOutARepeatedFrameOnlyAtAPlainCut)
{
    const QUuid a = addClip("a.mp4", 0, 4);
    const QUuid b = addClip("b.mp4", 3, 5, "30000/1001");
    carryOn(a, b);
    const auto lastBegins = [&](const QList<SequenceClip> &clips) { return waited(render(clips)).timeline.pictures.last().from; };
    // One frame is skipped at the sequence's rate of 30, not at the 25 of the first clip. That
    // holds even when the piece before it is only 0.02 s long.
    EXPECT_EQ(lastBegins({entry(a), entry(b)}), mediaTime(1, 30));
    EXPECT_EQ(lastBegins({entry(a, 0, 0.02), entry(b)}), mediaTime(1, 30));
    // An entry that starts later than 0 keeps its own start, and a clip that follows itself
    // continues nothing, so it plays from 0. A crossfade also keeps the repeated frame.
    EXPECT_EQ(lastBegins({entry(a), entry(b, 0.01)}), 10ms);
    EXPECT_EQ(lastBegins({entry(a), entry(b), entry(b)}), 0s);
    sequence.transition = "crossfade";
    EXPECT_EQ(lastBegins({entry(a), entry(b)}), 0s);
}

TEST_F(SequenceRenderTest, SaysWhyNothingPlays)
{
    const QUuid clip = addClip("a.mp4", 0, 4);
    const QUuid blind = add("blind.mp4", MediaType::video, tone(0.3));
    const QUuid damaged = add("damaged.wav", MediaType::audio, tone(0.3, 0) + "-f u8");
    EXPECT_EQ(failureOf(render({entry(damaged)})), "Add a clip to the sequence first.");
    EXPECT_EQ(failureOf(render({entry(clip), entry(blind)})), "“blind.mp4” has no picture.");
    // The pieces are too short in three ways: 0.04 s long, starting after the clip's end, and
    // ending before they start. The 0.05 s of the next check are enough to play.
    EXPECT_EQ(failureOf(render({entry(clip, 0, 0.04), entry(clip, 9), entry(clip, 0, -1)})),
        "The clips in this sequence are too short to play.");
    EXPECT_EQ(failureOf(render({entry(clip, 0.1, 0.15)})), "");
    // One unreadable bed fails the whole render, though the pictures are fine.
    EXPECT_EQ(failureOf(render({entry(clip)}, {{{}, damaged}})), "This file could not be read.");
}

TEST_F(SequenceRenderTest, BecomesAClipAsItWasWhenThatBegan)
{
    const QUuid a = addClip("a.mp4", 0, 10);
    const QUuid b = addClip("b.mp4", 30, 20);
    const QUuid music = add("music.wav", MediaType::audio, tone(3));
    const QUuid trashed = addClip("trashed.mp4", 0, 5);
    trash(trashed);
    sequence = ClipSequence({}, "My film ");
    sequence.transition = "crossfade";
    sequence.clipsData = encodeJson(QList{entry(a), entry(trashed), entry(b), entry(a, 0, 0.02)});
    sequence.soundsData = encodeJson(QList<SequenceSound>{{{}, music}, {{}, music, 1}, {{}, b, 100}});
    const ClipSequence &row = *insert(sequence);
    // The export has begun once this returns, and the edit that follows falls in the middle of it.
    // The result must still have the old title and the old clips.
    QCoro::Task<QUuid> exporting = exportSequence(local, row.id);
    EXPECT_EQ(store.localOperations(), 1);
    store.library()->edit([&](Edit &edit) {
        edit.set(&row, &ClipSequence::title, QString("Later"));
        edit.set(&row, &ClipSequence::clipsData, QByteArray("[]"));
    });
    const QUuid id = waited(std::move(exporting));

    EXPECT_EQ(asset(id).localFilePath, "Inbox/generated/My-film-001.mp4");
    // The music is named once, since its second bed starts at 1 s, just where the film ends, and
    // the bed at 100 s lies beyond it.
    EXPECT_EQ(lineage(id), "joinedFrom a.mp4, joinedFrom b.mp4, soundFrom music.wav");
    EXPECT_EQ(row.exportedAssetID, id);
    EXPECT_EQ(usage, QStringList("sequence.export"));
    const Numbers shown = frames(id);
    // 10 and 20 frames that overlap by 5 make 25. Frame 7 lies in the overlap, and mixes number 7
    // with number 32 at 60 to 40, about 17. Frame 10 is the first after it, the sixth of the
    // second clip, which is 35.
    ASSERT_EQ(shown.size(), 25U);
    EXPECT_EQ(shown[4], 4);
    EXPECT_NEAR(shown[7], 7 * 0.6 + 32 * 0.4, 1);
    EXPECT_EQ(shown[10], 35);
    EXPECT_EQ(shown.back(), 49);
    // The 3 s of music are cut to the film's one second and fade out, so the level is lower near
    // the end.
    expectLevels(id, {0.2, 0.8}, {40, 10});
    expectWhole();

    // The row now holds the empty list set during the export. The failure must leave the earlier
    // result in place.
    EXPECT_EQ(failureOf(exportSequence(local, row.id)), "Add a clip to the sequence first.");
    EXPECT_EQ(row.exportedAssetID, id);
    store.library()->edit([&](Edit &edit) {
        // A title of blanks gives no file name, so the clip is called Sequence.
        edit.set(&row, &ClipSequence::title, QString(" "));
        edit.set(&row, &ClipSequence::clipsData, encodeJson(QList{entry(b)}));
    });
    EXPECT_EQ(asset(waited(exportSequence(local, row.id))).filename(), "Sequence-001.mp4");
}
