/*
 * Creates, fills, renames and deletes clip sequences in a workspace inside a temporary folder. The
 * tests put assets straight into the library, call SavedSequences, then compare the stored row and
 * the undo history. Two signal spies tell an edit that failed from one that went through with a
 * notice. One test damages the stored clip list on purpose to see that its text survives.
 */
#include "base/json.h"
#include "store/clip_lookups.h"
#include "store/saved_sequences.h"
#include "support/waited.h"

#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <cmath>

namespace {

class SavedSequencesTest : public testing::Test {
protected:
    // The body runs after the members are built, so the spies already listen while the workspace
    // opens. `folder` stands before `store`, which makes it outlive the store.
    SavedSequencesTest() { waited(store.openWorkspace(folder.path())); }

    QUuid add(MediaType type, double duration, const std::optional<QUuid> &projectID = {})
    {
        Asset asset;
        asset.id = QUuid::createUuid();
        asset.projectID = projectID;
        asset.mediaType = rawText(type);
        asset.localFilePath = u"Inbox/"_s + asset.id.toString(QUuid::WithoutBraces);
        asset.duration = duration;
        // The growing offset gives each asset a later date than the one before, even when the
        // clock hasn't moved between two calls.
        asset.createdAt = Date::now() + double(++m_assets);
        store.library()->edit([&](Edit &edit) { edit.insert(asset); });
        return asset.id;
    }
    const ClipSequence &row(const QUuid &id) { return *store.tables().sequences.record(id); }
    QString newestStep() const { return store.library()->history().undo().back().name; }
    qsizetype steps() const { return qsizetype(store.library()->history().undo().size()); }

    QTemporaryDir folder;
    LibraryStore store;
    SavedSequences sequences{store};
    QSignalSpy failures{&store, &LibraryStore::failed};
    QSignalSpy notices{&store, &LibraryStore::notice};

private:
    int m_assets = 0;
};

const auto recorded = [](const Asset &asset) { return asset.duration.value_or(0); };

} // namespace

TEST_F(SavedSequencesTest, NumbersNewOnesWithinTheirProject)
{
    const QUuid first = sequences.createSequence({}, {});
    sequences.createSequence({}, {}, u"Sequence 3"_s);
    sequences.createSequence({}, QUuid::createUuid(), u"Sequence 2"_s);
    // Sequence 1 keeps its number in the Trash, the Sequence 2 of another project doesn't count,
    // and 3 is taken, so the next two are 2 and 4.
    sequences.trashSequence(first);
    EXPECT_EQ(row(sequences.createSequence({}, {})).title, u"Sequence 2"_s);
    EXPECT_EQ(row(sequences.createSequence({}, {})).title, u"Sequence 4"_s);
    EXPECT_EQ(newestStep(), u"New Sequence"_s);
}

TEST_F(SavedSequencesTest, LaysSoundsEndToEnd)
{
    const QUuid clip = add(MediaType::video, 5), voice = add(MediaType::audio, 6), picture = add(MediaType::image, 0);
    const QUuid id = sequences.createSequence({clip, add(MediaType::video, 5)}, {});
    EXPECT_EQ(sequenceLength(store.tables(), row(id)), 10);
    const qsizetype before = steps();
    sequences.addToSequence(id, {picture});
    EXPECT_EQ(steps(), before);

    sequences.changeSequence(id, u"Lay"_s,
        [&](SequenceDraft &draft) { draft.sounds = {{.id = QUuid::createUuid(), .assetID = voice, .at = 10, .start = 2}}; });
    // The sound laid at 10 starts 2 seconds into a file of 6, so it ends at 10 + 6 - 2 = 14. The
    // voice goes there and lasts 6, which puts the clip's sound at 20.
    sequences.addSounds(id, {voice, clip}, recorded);
    EXPECT_EQ(newestStep(), u"Add Sounds"_s);
    const QList<SequenceSound> sounds = row(id).sounds();
    ASSERT_EQ(sounds.size(), 3);
    EXPECT_EQ(sounds[1].at, 14);
    EXPECT_EQ(sounds[2].at, 20);
    EXPECT_EQ(sounds[2].volume, 1);
}

TEST_F(SavedSequencesTest, KeepsADamagedListAsideBeforeItIsReplaced)
{
    const QUuid clip = add(MediaType::video, 5);
    const QUuid id = sequences.createSequence({clip}, {});
    store.library()->edit([&](Edit &edit) { edit.set(&row(id), &ClipSequence::clipsData, "[{damaged"); });
    ASSERT_TRUE(sequences.changeSequence(id, u"Clip Sound"_s, [](SequenceDraft &draft) { draft.clipVolume = 0; }));
    EXPECT_EQ(row(id).clipsData, "[{damaged"); // an edit of something else leaves it as it is
    EXPECT_EQ(notices.size(), 0);

    // This edit replaces the list, so the unreadable text is put into a file in `.pelora`. The new
    // list holds only the added clip, as nothing could be read from the old one.
    sequences.addToSequence(id, {clip});
    EXPECT_EQ(row(id).clips().size(), 1);
    EXPECT_EQ(notices.size(), 1);
    const Folder &workspace = store.library()->workspace();
    const QStringList kept = workspace.names(u".pelora"_s).filter(u"clips of sequence"_s);
    ASSERT_EQ(kept.size(), 1);
    EXPECT_EQ(workspace.read(u".pelora/"_s + kept.first()), "[{damaged");
}

TEST_F(SavedSequencesTest, AnEditThatFailsChangesNothingAndSaysWhy)
{
    const QUuid id = sequences.createSequence({add(MediaType::video, 5)}, {});
    const QByteArray before = row(id).clipsData;
    EXPECT_FALSE(sequences.changeSequence(id, u"Trim Clip"_s, [](SequenceDraft &draft) {
        draft.title = u"lost"_s;
        // One bad number fails the whole draft, so the title set just before is lost with it.
        draft.clips.first().start = NAN;
    }));
    EXPECT_EQ(row(id).clipsData, before);
    EXPECT_EQ(row(id).title, u"Sequence 1"_s);
    EXPECT_EQ(failures.size(), 1);
    EXPECT_EQ(newestStep(), u"New Sequence"_s);

    EXPECT_THROW(sequences.renameSequence(id, u" \n "_s), PeloraError);
    sequences.renameSequence(id, u" Harbour "_s);
    EXPECT_EQ(row(id).title, u"Harbour"_s);
    sequences.deletePermanently(id);
    EXPECT_EQ(store.tables().sequences.record(id), nullptr);
    // The permanent deletion empties the undo history too, which leaves no step that could refer
    // to the lost row.
    EXPECT_EQ(steps(), 0);
}

TEST_F(SavedSequencesTest, AClipAddedToAStoryboardBecomesAShot)
{
    const QUuid clip = add(MediaType::video, 5);
    const QUuid id = sequences.createSequence({}, {});
    // Even an empty plan makes the sequence a storyboard, so clips added next get shots. The same
    // clip twice gives two shots, and the film's second entry carries the ID of the second shot.
    store.library()->edit([&](Edit &edit) { edit.set(&row(id), &ClipSequence::storyboardData, encodeJson(Storyboard())); });
    sequences.addToSequence(id, {clip, clip});
    const QList<StoryShot> shots = row(id).storyboard()->shots;
    ASSERT_EQ(shots.size(), 2);
    EXPECT_EQ(shots[0].clipID, clip);
    EXPECT_EQ(row(id).clips()[1].id, shots[1].id);
}
