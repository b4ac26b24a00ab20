/*
 * Tests the browser of saved sequences without a window: which sequences a place or search lists,
 * in which order, what a card says, and how deleting and restoring work. Sequences are made
 * through the store, and the fixture's helpers read the titles of the cards as one string. The
 * last test covers the entries that sequences add to the menu of library items.
 */
#include "../gallery/card_browser_test.h"
#include "base/json.h"
#include "model/sequence.h"
#include "sequences/sequence_browser_view_model.h"
#include "sequences/sequence_menu.h"
#include "shell/item_actions.h"
#include "store/saved_sequences.h"

#include <algorithm>

namespace {

class SequenceBrowser : public CardBrowserTest<SequenceBrowserViewModel> {
protected:
    // The empty callback stands where the browser would start a new storyboard; no test here asks
    // for one.
    SequenceBrowser()
        : CardBrowserTest(WorkspaceMode::sequences, [] {})
    {
    }

    const ClipSequence *sequence(const QUuid &id) const { return store.tables().sequences.record(id); }

    QUuid addClip(std::optional<QUuid> project = {}, MediaType type = MediaType::video)
    {
        return store.requireLibrary().edit([&](Edit &edit) {
            Asset clip(project, type, "a.mp4", {}, {});
            // Known and short, so that the length on a card can be told: one clip plays 2.5 s.
            clip.duration = 2.5;
            return edit.insert(clip)->id;
        });
    }
    QUuid addSequence(const QString &title, const QList<QUuid> &clips = {}, std::optional<QUuid> project = {})
    {
        return sequences.createSequence(clips, project, title);
    }

    SavedSequences &sequences = services.savedSequences;
};

} // namespace

TEST_F(SequenceBrowser, EachPlaceListsItsSequences)
{
    const QUuid cafe = services.projects.createProject("Café Noir");
    const QUuid liked = addClip(), sound = addClip({}, MediaType::audio);
    set(asset(liked), &Asset::favorite, true);
    set(asset(sound), &Asset::favorite, true);
    const QUuid old = addSequence("Old", {}, cafe);
    set(sequence(old), &ClipSequence::updatedAt, Date::now() + -8 * 86'400.);
    // The date is set back once more after this, so that adding the sound can't leave Old looking
    // recent.
    sequences.addSounds(old, {sound}, [](const Asset &) { return 1; });
    set(sequence(old), &ClipSequence::updatedAt, Date::now() + -8 * 86'400.);
    addSequence("New", {liked});
    EXPECT_EQ(titlesAt(Place::all), "New Old");
    EXPECT_EQ(titlesAt(Place::inbox), "New");
    EXPECT_EQ(titlesAt(cafe), "Old");
    // Old was changed eight days ago, which is too long for this place.
    EXPECT_EQ(titlesAt(Place::recent), "New");
    // A sequence is listed here for a favorite clip. Old has a favorite sound, and that doesn't
    // count.
    EXPECT_EQ(titlesAt(Place::favorites), "New");
    set(asset(liked), &Asset::deletedAt, Date::now());
    // Still at the favorites: once its liked clip is in the trash, New is no longer listed there.
    EXPECT_EQ(titles(), "");
    EXPECT_EQ(browser.emptyTitle(), "No sequences here yet");
    EXPECT_TRUE(browser.areMakersOffered());
    // The trash lists trashed sequences, not those with a trashed clip.
    EXPECT_EQ(titlesAt(Place::trash), "");
    EXPECT_EQ(browser.emptyTitle(), "No sequences in Trash");
    EXPECT_EQ(browser.emptyMessage(), "A sequence you delete is kept here until you restore it or empty the Trash.");
    EXPECT_FALSE(browser.areMakersOffered());

    // Case and accents don't matter: the text runs over "Old" into "Café Noir".
    EXPECT_EQ(titlesAt(Place::all, "OLD cafe n"), "Old") << "a search may run from the title into the project";
    // A search of blanks counts as none.
    EXPECT_EQ(titlesAt(Place::all, " "), "New Old");
    // New belongs to no project, so it is found by the name of the inbox.
    EXPECT_EQ(titlesAt(Place::all, "inBOX"), "New");
    EXPECT_EQ(titlesAt(Place::all, "fox"), "");
    EXPECT_EQ(browser.emptyTitle(), "No matching sequences");
    EXPECT_FALSE(browser.areMakersOffered());
    // The search for "fox" is still on, so the list has to follow the new name of the project by
    // itself.
    services.projects.renameProject(cafe, "Fox Hill");
    EXPECT_EQ(titles(), "Old");
}

TEST_F(SequenceBrowser, NoCardMovesWhileTheUserLooks)
{
    const QUuid a = addSequence("A"), b = addSequence("B"), c = addSequence("C");
    EXPECT_EQ(titles(), "C B A");
    browser.beginRename(cards()[2]);
    // A blank name is refused with a message, but the renaming goes on, so the next call needs no
    // new beginRename. That one also drops the blanks around the name.
    EXPECT_FALSE(browser.rename(" "));
    EXPECT_EQ(services.alerts.question().message, "Give the sequence a name.");
    EXPECT_TRUE(browser.rename(" Aft "));
    // A was changed last and still keeps its place, as the order is fixed while the browser is
    // open.
    EXPECT_EQ(titles(), "C B Aft");
    sequences.trashSequence(b);
    EXPECT_EQ(titles(), "C Aft");
    waited(services.undo.applyHistory(HistoryAction::undo));
    // The restored card returns to where it was, between the others.
    EXPECT_EQ(titles(), "C B Aft");
    addSequence("D");
    EXPECT_EQ(titles(), "D C B Aft");

    // Leaving and coming back sorts the cards anew. The renamed Aft now passes C and B, while
    // trashing and restoring B has not moved it up.
    services.state.setMode({WorkspaceMode::gallery});
    services.state.setMode({WorkspaceMode::sequences});
    EXPECT_EQ(titles(), "D Aft C B");
    EXPECT_TRUE(sequence(a) && sequence(c));
}

TEST_F(SequenceBrowser, ACardTellsWhatPlays)
{
    const QUuid clip = addClip(), gone = addClip();
    const QUuid id = addSequence("Film", {clip, gone});
    set(asset(gone), &Asset::deletedAt, Date::now());
    SavedCard card = cards().first();
    // The trashed clip counts neither in the length nor in the number nor in the pictures.
    EXPECT_EQ((QStringList{card.kind, card.size, card.details.first()}), (QStringList{"SEQUENCE", "2.5 s", "Inbox · 1 clip"}));
    EXPECT_EQ(card.pictures.size(), 1);

    sequences.addToSequence(id, QList<QUuid>(7, clip));
    sequences.addSounds(id, {addClip({}, MediaType::audio)}, [](const Asset &) { return 1; });
    card = cards().first();
    // One clip that shows and seven more make eight; the trashed one is still in the sequence but
    // isn't told. The pictures stop at six.
    EXPECT_EQ(card.details.first(), "Inbox · 8 clips · 1 sound");
    EXPECT_EQ(card.pictures.size(), 6);

    set(sequence(id), &ClipSequence::storyboardData, encodeJson(Storyboard{.shots = {StoryShot()}}));
    EXPECT_EQ(cards().first().kind, "STORYBOARD · 1 SHOTS");
    set(sequence(id), &ClipSequence::storyboardData, QByteArray("damaged"));
    // Data that can't be read still marks a storyboard, just one without shots.
    EXPECT_EQ(cards().first().kind, "STORYBOARD · 0 SHOTS");
}

TEST_F(SequenceBrowser, ADeletedSequenceGoesToTheTrashAndThenForGood)
{
    const QUuid clip = addClip();
    addSequence("Film", {clip});
    // This only puts the question; nothing is deleted until agree presses the button of that name.
    browser.askDeletion(cards().first());
    EXPECT_EQ(services.alerts.question().message,
        "Its clips, sounds and exports stay in your library. The sequence can be restored from Trash.");
    agree("Move to Trash");
    EXPECT_EQ(titles(), "");
    look(Place::trash);
    browser.open(cards().first());
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::sequences) << "it has to be restored first";
    browser.restore(cards().first());
    EXPECT_EQ(titles(), "");
    EXPECT_EQ(titlesAt(Place::all), "Film");

    browser.askDeletion(cards().first());
    agree("Move to Trash");
    look(Place::trash);
    // The same call as before, but for a sequence that is already in the trash it offers the final
    // deletion.
    browser.askDeletion(cards().first());
    agree("Delete Permanently");
    EXPECT_TRUE(store.tables().sequences.rows().isEmpty());
    EXPECT_TRUE(asset(clip));
    // Not even the steps before the deletion can be undone, so no undo can refer to a sequence
    // that is gone.
    EXPECT_FALSE(services.undo.canUndoLibrary());
}

TEST_F(SequenceBrowser, TheMenuOfClipsMakesSequences)
{
    // Without this call the menu has no entries for sequences.
    addSequenceMenu(services.shell);
    const QUuid rome = services.projects.createProject("Rome");
    const QUuid a = addClip(rome), b = addClip(), picture = addClip(rome, MediaType::image);
    const auto offered = [&](const QList<QUuid> &ids) {
        QStringList titles;
        // The first ID is the item whose menu is opened, the whole list is what is selected with
        // it.
        for (const Choice &choice : services.itemActions.menu({*asset(ids.first()), ids}))
            titles.append(choice.title);
        return titles.join(", ").toStdString();
    };
    const auto choices = [&](const QList<QUuid> &ids) { return services.itemActions.menu({*asset(ids.first()), ids}); };
    EXPECT_EQ(offered({a}), "New Sequence");
    EXPECT_EQ(offered({a, b}), "New Sequence from 2 Clips");
    // One picture in the selection is enough to take the entries away.
    EXPECT_EQ(offered({a, picture}), "");

    choices({a, b}).first().choose();
    const ClipSequence *made = store.tables().sequences.rows().first();
    // The clips come from two places, and the project is that of the clip whose menu was opened.
    EXPECT_EQ(made->projectID, rome);
    EXPECT_EQ(made->clips().size(), 2);
    EXPECT_EQ(services.state.mode(), (WorkspaceMode{.kind = WorkspaceMode::sequence, .id = made->id}));
    // The filter follows to that project, so that going back to the browser shows the new
    // sequence.
    EXPECT_EQ(services.state.filter().location, Place(rome));

    EXPECT_EQ(offered({b}), "New Sequence") << "only sequences of the clip's own place are offered";
    EXPECT_EQ(offered({a, b}), "New Sequence from 2 Clips, Add to Sequence");
    // Leaves the open sequence, so that the check of the mode below proves that adding opens it
    // again.
    services.state.setMode({});
    const Choice add = choices({a, b}).last();
    ASSERT_EQ(add.choices.size(), 1);
    EXPECT_EQ(add.choices.first().title, "Sequence 1");
    add.choices.first().choose();
    // The same two clips are added a second time, 2 + 2, and not skipped as duplicates.
    EXPECT_EQ(made->clips().size(), 4);
    EXPECT_EQ(services.state.mode().id, made->id);
    sequences.trashSequence(made->id);
    // A sequence in the trash isn't offered as a target.
    EXPECT_EQ(offered({a}), "New Sequence");
}
