/*
 * Checks the arithmetic and the stored form of a clip sequence: its lists kept as JSON, the part
 * of a clip that an entry plays, and the starts and total length of pieces that overlap or have
 * pauses between them. It also covers the ids of clip tools and lengths written as a clock.
 */
#include "base/json.h"
#include "model/clip_tool.h"
#include "model/sequence.h"

#include <gtest/gtest.h>

#include <cmath>

// Ids are expected in upper case without braces, whereas QUuid itself writes lower case, so the
// text is kept beside the id.
static const QByteArray upperID = "0A1B2C3D-0000-4000-8000-00000000000F";
static const QUuid id = QUuid::fromString(QLatin1String(upperID));

TEST(Sequence, KeepsItsListsAsJson)
{
    ClipSequence sequence;
    EXPECT_TRUE(sequence.clips().isEmpty() && sequence.sounds().isEmpty());
    const QByteArray ids = R"("assetID":")" + upperID + R"(","id":")" + upperID + '"';
    const QList<SequenceClip> whole{{id, id, 1.5}};
    EXPECT_EQ(encodeJson(whole), "[{" + ids + R"(,"start":1.5}])");

    // A null end reads as no end, and unknown keys are ignored.
    sequence.clipsData = "[{" + ids + R"(,"start":1.5,"end":null,"other":1}])";
    EXPECT_EQ(sequence.clips(), whole);
    EXPECT_THROW(encodeJson(QList<SequenceClip>{{id, id, NAN}}), JsonError);
    // One faulty entry empties the whole list: in the last text the second entry has no start.
    for (const QByteArray &unreadable : QByteArrayList{"", "{}", "[{" + ids + R"(,"start":0},{)" + ids + "}]"}) {
        sequence.clipsData = unreadable;
        EXPECT_TRUE(sequence.clips().isEmpty()) << unreadable.constData();
    }

    const QList<SequenceSound> beds{{id, id, 8, 1, 3, 0.6}};
    sequence.soundsData = "[{" + ids + R"(,"at":8,"start":1,"end":3,"volume":0.6}])";
    EXPECT_EQ(sequence.sounds(), beds);

    // Names are matched with their case, and an unknown one means a plain cut without overlap.
    for (const auto &[stored, overlap] : {std::pair("crossfade", 0.5), {"longCrossfade", 1}, {"Crossfade", 0}, {"", 0}}) {
        sequence.transition = QLatin1String(stored);
        EXPECT_EQ(seconds(sequence.cut()), overlap) << stored;
    }
}

TEST(Sequence, AnEntryPlaysNoMoreThanItsClipHas)
{
    Asset clip;
    EXPECT_EQ(playedLength({}, clip), 0);
    clip.duration = 5;
    // The clip lasts 5 seconds, so an entry from 1 to 8 plays 4. A start past the clip, an end
    // before the start or a NaN gives 0, never a negative length.
    const struct {
        double start;
        std::optional<double> end;
        double played;
    } cases[] = {{1, 3, 2}, {1, 8, 4}, {1, {}, 4}, {6, {}, 0}, {1, 0.5, 0}, {NAN, {}, 0}};
    for (const auto &[start, end, played] : cases)
        EXPECT_EQ(playedLength({id, id, start, end}, clip), played) << start;
}

TEST(Sequence, ACrossfadeTakesAtMostHalfOfAPiece)
{
    using Seconds = QList<double>;
    // An overlap is at most half of the shorter neighbour. For 4, 1 and 6 with a crossfade of 1 it
    // is 0.5 on both sides: the second starts at 3.5 and ends at 4.5, the third starts at 4, and
    // the total is 10. An empty piece allows no overlap at all.
    const struct {
        Seconds lengths;
        double crossfade;
        Seconds starts;
        double length;
    } cases[] = {{{}, 1, {}, 0}, {{3}, 1, {0}, 3}, {{4, 1, 6}, 0, {0, 4, 5}, 11}, {{4, 1, 6}, 1, {0, 3.5, 4}, 10},
        {{4, 6}, 1, {0, 3}, 9}, {{4, 0, 6}, 1, {0, 4, 4}, 10}};
    for (const auto &[lengths, crossfade, starts, length] : cases) {
        EXPECT_EQ(SequenceLayout::starts(lengths, crossfade), starts);
        EXPECT_EQ(SequenceLayout::length(lengths, crossfade), length);
    }
    EXPECT_EQ(joinedLength({10, 1}, SoundJoinGap::longCrossfade), 10.5);
    // Two pauses of a second lie between three sounds: 6 + 2 = 8.
    EXPECT_EQ(joinedLength({2, 2, 2}, SoundJoinGap::pause), 8);
    EXPECT_EQ(joinedLength({}, SoundJoinGap::pause), 0);
}

TEST(ClipTool, HasAnIdForEachSheet)
{
    EXPECT_EQ((ClipTool{ClipTool::join, {id, id}}.id().toLatin1()), "join-" + upperID + ',' + upperID);
    EXPECT_EQ((ClipTool{ClipTool::soundTool, {id}, u"a/b"_s}.id().toLatin1()), "tool-a/b-" + upperID);
}

TEST(Sequence, WritesLengthsAsAClock)
{
    // Rounding to tenths comes before the choice of form: 59.96 becomes 1:00.0 and not 60.0 s.
    // Minutes run on past the hour.
    const std::pair<double, const char *> cases[] = {{7.46, "7.5 s"}, {0, "0.0 s"}, {-3, "0.0 s"}, {NAN, "0.0 s"},
        {59.94, "59.9 s"}, {59.96, "1:00.0"}, {75.3, "1:15.3"}, {119.97, "2:00.0"}, {600, "10:00.0"}, {3725, "62:05.0"}};
    for (const auto &[length, text] : cases)
        EXPECT_EQ(playedClock(length), QLatin1String(text)) << length;
}
