#include "sequence_test.h"
#include "sequences/sequence_trim_view_model.h"
#include "support/media_files.h"

namespace {

class SequenceTrimTest : public SequenceTest {
protected:
    // A sheet for a clip that the sequence holds twice.
    SequenceTrimViewModel &show(double seconds, double start = 0, std::optional<double> end = {})
    {
        const QUuid clip = waited(
            services.import.importOne(makeClip(folder.filePath("a.mp4"), {.seconds = seconds, .framesPerSecond = 20}), {}));
        sequences.changeSequence(id, "Change", [&](SequenceDraft &draft) {
            draft.clips = {{QUuid::createUuid(), clip, start, end}, {QUuid::createUuid(), clip, start, end}};
        });
        sheet = std::make_unique<SequenceTrimViewModel>(services.shell, id, open.clips()[0]);
        EXPECT_FALSE(sheet->isPossible());
        EXPECT_EQ(sheet->keptText(), "Plays 0.0 s of 0.0 s.");
        EXPECT_TRUE(soon([&] { return sheet->length() > 0; }));
        return *sheet;
    }
    // "0.5 to 1.5, 0 to the end"
    std::string saved() const
    {
        QStringList entries;
        for (const SequenceClip &clip : row().clips())
            entries.append(u"%1 to %2"_s.arg(clip.start).arg(clip.end ? QString::number(*clip.end) : u"the end"_s));
        return entries.join(u", "_s).toStdString();
    }

    std::unique_ptr<SequenceTrimViewModel> sheet;
};

} // namespace

TEST_F(SequenceTrimTest, OnlyTheOneEntryIsTrimmed)
{
    SequenceTrimViewModel &trim = show(2);
    EXPECT_EQ(trim.keptText(), "Plays 2.0 s of 2.0 s.");
    trim.moveStart(5);
    EXPECT_EQ(trim.startText(), "1.8 s");
    trim.moveStart(0.5);
    trim.moveEnd(0);
    EXPECT_EQ(trim.endText(), "0.7 s");
    trim.moveEnd(1.5);
    EXPECT_EQ(trim.keptText(), "Plays 1.0 s of 2.0 s.");
    trim.save();
    EXPECT_EQ(saved(), "0.5 to 1.5, 0 to the end");
    EXPECT_EQ(lastStep(), "Trim Clip");
}

TEST_F(SequenceTrimTest, BeginsWithWhatPlays)
{
    SequenceTrimViewModel &trim = show(2, 0.5, 9);
    EXPECT_EQ(trim.keptText(), "Plays 1.5 s of 2.0 s.");
    trim.save();
    EXPECT_EQ(saved(), "0.5 to the end, 0.5 to 9");

    SequenceTrimViewModel &late = show(2, 1.95, 2);
    EXPECT_EQ(late.startText(), "1.8 s");
    late.useWholeClip();
    late.save();
    EXPECT_EQ(saved(), "0 to the end, 1.95 to 2");
}

TEST_F(SequenceTrimTest, AVeryShortClipStaysWhole)
{
    SequenceTrimViewModel &trim = show(0.15);
    trim.moveStart(0.1);
    trim.moveEnd(0.05);
    EXPECT_EQ(trim.start(), 0);
    EXPECT_EQ(trim.end(), trim.length());
    trim.save();
    EXPECT_EQ(saved(), "0 to the end, 0 to the end");
}
