/*
 * Checks the sheet that trims a sound: where its handles may stand, what counts as a change, how
 * it saves and when its player falls silent. A test imports a generated sound, opens the trim tool
 * on it and waits until the length is known, since the handles are limited by it. Saving runs in
 * the background and ends with either a closed sheet and a new asset or an error on a sheet that
 * keeps its choices.
 */
#include "../jobs/studio.h"
#include "assistant/assistant.h"
#include "audio/audio.h"
#include "audio/trim_sound_view_model.h"
#include "gallery/gallery.h"
#include "store/store_test.h"
#include "support/media_files.h"

#include <cmath>
#include <limits>

namespace {

class TrimSoundTest : public testing::Test {
protected:
    // A workspace has to be open before a sound can be imported into it.
    TrimSoundTest() { waited(store.openWorkspace(folder.filePath("Pelora"))); }

    QUuid add(double seconds)
    {
        return waited(studio.services.import.importOne(makeSound(folder.filePath("a.wav"), {.seconds = seconds}), {}));
    }
    TrimSoundViewModel &open(const QUuid &id)
    {
        studio.services.sheets.setClipTool(ClipTool{ClipTool::trim, {id}});
        auto &sheet = *qobject_cast<TrimSoundViewModel *>(studio.services.sheets.tool().view);
        // Nothing has been changed yet, so there is nothing to save. The length stays 0 until the
        // file is loaded, and handles set before that would be held at 0.
        EXPECT_FALSE(sheet.isPossible());
        EXPECT_TRUE(soon([&] { return sheet.length() > 0 && !sheet.isLoading(); }));
        return sheet;
    }
    // The id must be that of a sound in the library, because the record is dereferenced unchecked.
    const Asset &asset(const QUuid &id) const { return *store.tables().assets.record(id); }

    // Declared before the studio, which works inside it, so that it is also removed after the
    // studio is gone.
    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    LibraryStore &store = studio.store;
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Assistant assistant{studio.services.shell, studio.payment};
    Audio audio{studio.services.shell, studio.payment, assistant, gallery, studio.jobs};
};

} // namespace

TEST(TrimSheet, TellsTimesToTheHundredth)
{
    // Rounding comes before the split into minutes: 59.997 becomes 60.00 and carries over to
    // 1:00.00, not 0:60.00. Minutes aren't turned into hours, so 3723 s is 62:03. Negative,
    // infinite and undefined times read as zero.
    const std::pair<double, const char *> cases[] = {{0, "0:00.00"}, {5.25, "0:05.25"}, {75.5, "1:15.50"}, {59.994, "0:59.99"},
        {59.997, "1:00.00"}, {3723, "62:03.00"}, {-1, "0:00.00"}, {std::nan(""), "0:00.00"},
        {std::numeric_limits<double>::infinity(), "0:00.00"}};
    for (const auto &[seconds, text] : cases)
        EXPECT_EQ(TrimSheet::clock(seconds), text);
}

TEST_F(TrimSoundTest, TheHandlesKeepApart)
{
    TrimSoundViewModel &sheet = open(add(10));
    EXPECT_EQ(sheet.end(), 10);
    EXPECT_EQ(sheet.keptText(), "Keeps 10.0 of 10.0 s");
    const auto kept = [&] { return sheet.startText() + u' ' + sheet.endText(); };

    // Both handles move by less than a hundredth of a second, which doesn't count as a cut.
    sheet.setStart(0.005);
    sheet.setEnd(9.992);
    EXPECT_FALSE(sheet.isPossible());
    // A handle pushed past the other stops 0.2 s before it: 9.992 - 0.2 = 9.792, shown as 9.79.
    sheet.setStart(12);
    EXPECT_EQ(kept(), "0:09.79 0:09.99");
    sheet.setStart(-3);
    // The start is already back at 0, so the end can go no lower than 0.20.
    sheet.setEnd(-3);
    EXPECT_EQ(kept(), "0:00.00 0:00.20");
    EXPECT_TRUE(sheet.isPossible());
    sheet.setEnd(70);
    EXPECT_EQ(kept(), "0:00.00 0:10.00");

    // Any other choice is a change, too.
    EXPECT_FALSE(sheet.isPossible());
    sheet.setSmooth(true);
    EXPECT_TRUE(sheet.isPossible());
    sheet.setSmooth(false);
    QStringList fades;
    for (const Choice &choice : sheet.fadesOut())
        fades.append(choice.title);
    EXPECT_EQ(fades.join(u", "), "None, 0.5 s, 1 s, 2 s, 3 s");
    // Index 1 is 0.5 s, the first choice after "None". The fade at the start stays as it was.
    sheet.fadesOut()[1].choose();
    EXPECT_EQ(sheet.fadeIn() + u' ' + sheet.fadeOut(), "None 0.5 s");
    EXPECT_TRUE(sheet.isPossible());
}

TEST_F(TrimSoundTest, DimsTheBarsOutsideOfWhatIsKept)
{
    TrimSoundViewModel &sheet = open(add(10));
    const auto bars = double(sheet.levels().size());
    EXPECT_GE(bars, 180);
    EXPECT_EQ(sheet.firstKept(), 0);
    EXPECT_EQ(sheet.lastKept(), 1);
    sheet.setStart(5);
    sheet.setEnd(7.5);
    // The limits are fractions of the row of bars: 5 of 10 s is 0.5 and 7.5 of 10 s is 0.75. They
    // may be off by one bar, as a bar is the smallest step.
    EXPECT_NEAR(sheet.firstKept(), 0.5, 1 / bars);
    EXPECT_NEAR(sheet.lastKept(), 0.75, 1 / bars);
}

TEST_F(TrimSoundTest, SavesTheShortestSelectionThatItAllows)
{
    const QUuid id = add(2);
    for (const double end : {0.7, 1.1, 1.9}) {
        TrimSoundViewModel &sheet = open(id);
        // The end goes first, so that the start is then held 0.2 s before it: for 0.7 the
        // selection runs from 0.5 to 0.7.
        sheet.setEnd(end);
        sheet.setStart(end);
        sheet.save();
        // Success closes the sheet and failure fills the error, so waiting for either can't hang
        // on a failed save.
        EXPECT_TRUE(soon([&] { return !studio.services.sheets.clipTool() || !sheet.error().isEmpty(); }));
        ASSERT_EQ(sheet.error(), "");
        // After saving, autoplayID names the new sound. Its length may differ a little from 0.2 s.
        EXPECT_NEAR(asset(*studio.services.state.autoplayID()).duration.value_or(0), 0.2, 0.03);
    }

    // Of a sound that is shorter than that, nothing can be cut, and nothing is saved as if it had been.
    TrimSoundViewModel &sheet = open(add(0.15));
    // With 0.15 s in all the handles can't be 0.2 s apart, so they stay at the two ends.
    sheet.setStart(0.1);
    sheet.setEnd(0.05);
    EXPECT_EQ(sheet.startText() + u' ' + sheet.endText(), "0:00.00 0:00.15");
    // This makes a change that could be saved, so that save gets as far as refusing the length.
    sheet.setSmooth(true);
    sheet.save();
    EXPECT_EQ(sheet.error(), "Keep at least a fifth of a second.");
}

TEST_F(TrimSoundTest, AFailureKeepsTheChoices)
{
    TrimSoundViewModel &sheet = open(add(2));
    sheet.setStart(1);
    sheet.play();
    // The library refuses changes while it is being backed up, which makes this save fail at once,
    // without waiting.
    store.requireLibrary().setBackingUp(true);
    sheet.save();
    store.requireLibrary().setBackingUp(false);
    EXPECT_TRUE(sheet.error().contains("backing up"));
    // Saving silences the player even when it fails.
    EXPECT_FALSE(sheet.player()->isPlaying());
    EXPECT_EQ(sheet.start(), 1);
    EXPECT_TRUE(sheet.isPossible());

    // The sheet can't be left while it saves. When its sound goes, it closes, and what is made still reaches the library.
    sheet.save();
    // Asking again during a save must not make a second sound; the count below would then be 3.
    sheet.save();
    sheet.cancel();
    EXPECT_TRUE(sheet.isOpen() && sheet.busy());
    studio.services.curation.trash({studio.services.sheets.clipTool()->assetIDs.first()});
    studio.services.sheets.setClipTool(std::nullopt);
    studio.runUntilIdle();
    // The trashed original still has its row, beside the one new sound.
    EXPECT_EQ(store.tables().assets.rows().size(), 2);
    // With its sheet closed, a finished save doesn't start the new sound playing.
    EXPECT_FALSE(studio.services.state.autoplayID());
}

TEST_F(TrimSoundTest, NothingSoundsOn)
{
    const QUuid id = add(30);
    TrimSoundViewModel &sheet = open(id);
    Player &player = *sheet.player();
    sheet.setStart(20);
    sheet.setEnd(20.2);
    sheet.play();
    EXPECT_TRUE(player.isPlaying());
    EXPECT_TRUE(soon([&] { return !player.isPlaying(); }));
    // The player stands at the end of the selection itself, not wherever it happened to be when
    // the end was noticed.
    EXPECT_NEAR(player.time(), 20.2, 1e-6);

    // Ten seconds are now selected, so stop and cancel meet a sound that is still playing.
    sheet.setEnd(30);
    sheet.play();
    sheet.stop();
    EXPECT_FALSE(player.isPlaying());
    sheet.play();
    sheet.cancel();
    EXPECT_FALSE(player.isPlaying());
}

TEST_F(TrimSoundTest, ADamagedSoundCanOnlyBeLeft)
{
    const QUuid id = add(2);
    // Damaged after the import, so the library lists a normal sound whose file can't be played.
    QFile::resize(store.workspacePath() + u'/' + asset(id).localFilePath, 20);
    // The fixture's open() can't be used here, as it waits for a length above 0.
    studio.services.sheets.setClipTool(ClipTool{ClipTool::trim, {id}});
    auto &sheet = *qobject_cast<TrimSoundViewModel *>(studio.services.sheets.tool().view);
    EXPECT_TRUE(soon([&] { return !sheet.player()->failure().isEmpty() && !sheet.isLoading(); }));
    // With a length of 0 both handles are held at 0, so nothing is changed and the sheet can't
    // save.
    sheet.setStart(1);
    sheet.setEnd(1);
    EXPECT_EQ(sheet.keptText(), "Keeps 0.0 of 0.0 s");
    EXPECT_FALSE(sheet.isPossible());
    sheet.cancel();
    EXPECT_FALSE(sheet.isOpen());
}
