/*
 * Tests the strip of clip cards and the controls above it, which share one OpenSequence: what is
 * selected in the strip decides what the controls offer. Each test acts as a user would, by a menu
 * entry, a key or a drop, and then reads the saved order and the name of the undo step. A sequence
 * with storyboard data keeps its order, so most of these actions have a counterpart that must do
 * nothing.
 */
#include "sequence_test.h"
#include "sequences/clip_strip_view_model.h"
#include "sequences/sequence_controls_view_model.h"
#include "shell/pages.h"

#include <QSignalSpy>

namespace {

class ClipStripTest : public SequenceTest {
protected:
    const ClipCardRow &card(int row) { return cards.values()[row]; }
    // Chooses an entry of a card's menu. Returns whether it is enabled.
    bool choose(int row, const QString &title)
    {
        // An entry that is missing and one that is disabled both give false. The comma runs the
        // choice before true is returned.
        for (const Choice &choice : strip.menu(card(row).id)) {
            if (choice.title == title && choice.enabled)
                return choice.choose(), true;
        }
        return false;
    }
    static std::string titles(const QList<Choice> &choices)
    {
        QStringList titles;
        // The chosen entry gets a star. Separators have an empty title, so they show up as ", ,"
        // in the expected texts.
        for (const Choice &choice : choices)
            titles.append(choice.title + (choice.selected ? u"*"_s : QString()));
        return titles.join(u", "_s).toStdString();
    }
    void setStoryboard()
    {
        // An empty JSON object is enough to make the sequence count as a storyboard.
        store.library()->edit(
            [&](Edit &edit) { edit.set(&row(), &ClipSequence::storyboardData, std::optional(QByteArray("{}"))); });
    }

    SequenceControlsViewModel controls{open};
    ClipStripViewModel strip{services.shell, open};
    // The cast isn't checked at run time, so it has to name the very type of list that the strip
    // keeps its cards in.
    ValueList<ClipCardRow> &cards = *static_cast<ValueList<ClipCardRow> *>(strip.cards());
};

} // namespace

TEST_F(ClipStripTest, CardsTellWhatPlays)
{
    struct Case {
        std::optional<double> seconds;
        double start;
        std::optional<double> end;
        const char *length;
        double width;
        bool trimmed;
    };
    // The width is 26 for each played second, held between 70 and 220: 5 - 0.02 = 4.98 seconds
    // give 129.48, one second would give 26 and gets 70, and 75.3 seconds get 220. Cutting 0.005
    // seconds doesn't count as a trim, 0.02 does. A clip of unknown length plays 0.0 s, even with
    // an end set.
    const Case cases[] = {{1, 0, {}, "1.0 s", 70, false}, {5, 0.005, {}, "5.0 s", 129.87, false},
        {5, 0.02, {}, "5.0 s", 129.48, true}, {5, 0, 4.995, "5.0 s", 129.87, false}, {5, 0, 4.9, "4.9 s", 127.4, true},
        {75.3, 0, {}, "1:15.3", 220, false}, {{}, 0, {}, "0.0 s", 70, false}, {{}, 0, 2, "0.0 s", 70, false}};
    for (const Case &clip : cases)
        sequences.addToSequence(id, {add("a", clip.seconds)});
    sequences.changeSequence(id, "Trim", [&](SequenceDraft &draft) {
        for (int i = 0; i < draft.clips.size(); ++i) {
            draft.clips[i].start = cases[i].start;
            draft.clips[i].end = cases[i].end;
        }
    });
    for (int i = 0; i < int(std::size(cases)); ++i) {
        EXPECT_EQ(card(i).length, cases[i].length) << i;
        EXPECT_NEAR(card(i).width, cases[i].width, 0.01) << i;
        EXPECT_EQ(card(i).trimmed, cases[i].trimmed) << i;
    }
}

TEST_F(ClipStripTest, AClipTakesThePlaceOfTheOneItIsDroppedOn)
{
    addClips("ABCD");
    // A takes the third place and B and C move up. In the other direction, D dropped on B pushes
    // the rest back.
    strip.move(card(0).id, card(2).id);
    EXPECT_EQ(clips(), "BCAD");
    EXPECT_EQ(lastStep(), "Move Clip");
    strip.move(card(3).id, card(0).id);
    EXPECT_EQ(clips(), "DBCA");
    const size_t steps = store.library()->history().undo().size();
    // A clip dropped on itself must not leave an undo step.
    strip.move(card(1).id, card(1).id);
    EXPECT_EQ(store.library()->history().undo().size(), steps);

    setStoryboard();
    strip.move(card(0).id, card(2).id);
    EXPECT_EQ(clips(), "DBCA");
}

TEST_F(ClipStripTest, StepsPassClipsThatDontShow)
{
    addClips("ABCD");
    // B goes to the trash: its card disappears, but clips() still lists it.
    services.curation.trash({open.clips()[1].assetID});
    ASSERT_EQ(strip.count(), 3);
    EXPECT_FALSE(choose(0, "Move Earlier"));
    // The row shows A, C, D. A changes places with C, the next one shown, while the hidden B stays
    // second, which gives CBAD.
    EXPECT_TRUE(choose(0, "Move Later"));
    EXPECT_EQ(clips(), "CBAD");
    EXPECT_EQ(lastStep(), "Move Clip Later");
    // The same the other way: D changes places with A. A is then the last card and can't go later.
    EXPECT_TRUE(choose(2, "Move Earlier"));
    EXPECT_EQ(clips(), "CBDA");
    EXPECT_FALSE(choose(2, "Move Later"));
}

TEST_F(ClipStripTest, AClipCanPlayAgainWithItsTrim)
{
    addClips("ABC");
    sequences.changeSequence(id, "Trim", [](SequenceDraft &draft) { draft.clips[1].start = 2; });
    EXPECT_TRUE(choose(1, "Play Twice"));
    // The copy follows right after the original and has an ID of its own, so that each can be
    // selected, trimmed or removed alone.
    EXPECT_EQ(clips(), "ABBC");
    EXPECT_EQ(open.clips()[2].start, 2);
    EXPECT_NE(card(1).id, card(2).id);
    EXPECT_TRUE(choose(1, "Remove from Sequence"));
    EXPECT_EQ(clips(), "ABC");
    EXPECT_EQ(lastStep(), "Remove Clip");

    // The ID of the asset and not of the clip in the sequence, since "Open Clip" leads to the item
    // in the library.
    const QUuid clip = open.clips()[1].assetID;
    EXPECT_TRUE(choose(1, "Open Clip"));
    EXPECT_EQ(services.state.mode().id, clip);
}

TEST_F(ClipStripTest, TheKeyboardDoesIt)
{
    QSignalSpy trimming(&open, &OpenSequence::trimmingAsked);
    const auto press = [&](int key) { return strip.press(key, false); };
    // With no clips the key must leave the selection empty.
    press(Qt::Key_Right);
    EXPECT_EQ(strip.selectedRow(), -1);
    addClips("ABCD");
    // There are clips now, but none is selected, so there is nothing to trim and the key isn't
    // taken.
    EXPECT_FALSE(press(Qt::Key_Return));
    press(Qt::Key_End);
    EXPECT_TRUE(card(3).selected);
    press(Qt::Key_Home);
    press(Qt::Key_Right);
    EXPECT_TRUE(card(1).selected);
    press(Qt::Key_Return);
    EXPECT_EQ(trimming.size(), 1);
    press(Qt::Key_Delete);
    // After B is removed nothing is selected, so neither this press nor the next may take another
    // clip along.
    strip.press(Qt::Key_Delete, true);
    press(Qt::Key_Delete); // the next one isn't selected
    EXPECT_EQ(clips(), "ACD");
    press(Qt::Key_Right);
    EXPECT_EQ(strip.selectedRow(), 1); // where the removed one was
    press(Qt::Key_End);
    // The last card stays selected; the selection doesn't run around to the first.
    press(Qt::Key_Right);
    EXPECT_EQ(strip.selectedRow(), 2);
    EXPECT_FALSE(press(Qt::Key_Up));
}

TEST_F(ClipStripTest, AStoryboardKeepsTheOrderOfItsShots)
{
    addClips("AB");
    EXPECT_EQ(titles(strip.menu(card(0).id)), "Trim…, Move Earlier, Move Later, Play Twice, , Open Clip, Remove from Sequence");
    setStoryboard();
    // Moving, repeating and removing are gone, as they would change the order or number of the
    // shots. Trimming stays.
    EXPECT_EQ(titles(strip.menu(card(0).id)), "Trim…, , Open Clip");
    EXPECT_TRUE(controls.isPlanned());
    strip.select(card(0).id);
    strip.press(Qt::Key_Delete, false);
    EXPECT_EQ(clips(), "AB");
}

TEST_F(ClipStripTest, TheControlsShowWhatIsSaved)
{
    EXPECT_EQ(titles(controls.transitions()), "Cut*, Crossfade, Long crossfade");
    EXPECT_EQ(titles(controls.clipSounds()), "Full*, Quieter, Off");
    controls.transitions()[2].choose();
    EXPECT_EQ(row().transition, "longCrossfade");
    EXPECT_EQ(lastStep(), "Change Transition");
    controls.clipSounds()[1].choose();
    EXPECT_EQ(row().clipVolume, 0.35);
    EXPECT_EQ(controls.clipSound(), "Quieter");
    // Neither a choice that is already made nor a rename to the same title leaves an undo step, so
    // the last one is still that of the sound.
    controls.transitions()[2].choose(); // is chosen already
    sequences.renameSequence(id, row().title);
    EXPECT_EQ(lastStep(), "Clip Sound");

    sequences.changeSequence(id, "Change", [](SequenceDraft &draft) {
        // Saved values that the controls don't know: the transition is shown as Cut, and the
        // volume, which fits none of the three choices, has no name.
        draft.transition = "Fade";
        draft.clipVolume = 0.6;
    });
    EXPECT_EQ(controls.transition(), "Cut");
    EXPECT_EQ(controls.clipSound(), "");
    // Cut is what the control shows already, yet choosing it must replace the unknown value that
    // is saved.
    controls.transitions()[0].choose();
    EXPECT_EQ(row().transition, "cut");
}

TEST_F(ClipStripTest, OnlyAClipThatIsThereCanBeTrimmed)
{
    addClips("A");
    EXPECT_FALSE(controls.isTrimmable());
    EXPECT_TRUE(controls.trimTip().startsWith("Select a clip below"));
    strip.select(card(0).id);
    EXPECT_TRUE(controls.isTrimmable());
    strip.press(Qt::Key_Delete, false);
    EXPECT_FALSE(controls.isTrimmable());
    // With its only clip removed the sequence is empty, so the tip no longer asks to select one.
    EXPECT_TRUE(controls.trimTip().startsWith("Choose which part"));
}
