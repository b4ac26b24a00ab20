/*
 * Checks how the shots of a storyboard find their still and clip and how the film keeps in step
 * with them. Results are found through jobs that name their shot, and the newest one or a later
 * choice by the user decides what is shown. followShots and changeStoryboard lay the shots' clips
 * into the sequence in the order of the plan, with clips that have no shot behind them. The tests
 * change the plan, trash assets and undo steps, then compare what the film plays.
 */
#include "base/json.h"
#include "store/saved_sequences.h"
#include "store/store_test.h"
#include "store/story_shots.h"

#include <QSignalSpy>

namespace {

// A film of two shots.
class StoryShotsTest : public StoreTest {
protected:
    StoryShotsTest()
    {
        Storyboard plan;
        plan.shots = {{.id = QUuid::createUuid(), .picture = u"A quay"_s}, {.id = QUuid::createUuid(), .picture = u"A ship"_s}};
        ClipSequence sequence({}, u"Film"_s);
        sequence.storyboardData = encodeJson(plan);
        film = insert(sequence);
    }

    const Tables &tables() const { return store.tables(); }
    QList<StoryShot> shots() const { return film->storyboard()->shots; }
    // Taken from the row on each call, so the index follows the plan's present order: after two
    // shots swap, `shot(0)` is the other one.
    StoryShot shot(int index) const { return shots()[index]; }
    QList<QUuid> played() const
    {
        QList<QUuid> ids;
        for (const SequenceClip &entry : film->clips())
            ids.append(entry.assetID);
        return ids;
    }

    const Asset *add(MediaType type)
    {
        return insert(Asset({}, type, u"Inbox/generated/"_s + uuidText(QUuid::createUuid()), u"a"_s, {}));
    }
    // A job for the shot that has failed. Each is a second newer than the one before.
    const GenerationJob *order(const StoryShot &shot, MediaType type = MediaType::image)
    {
        GenerationRequest request;
        request.storyShot = shot.id;
        // The relationship tells whether the job counts for the shot's clip or for its still.
        request.relationship = type == MediaType::video ? RelationshipType::imageToVideo : RelationshipType::referenceFor;
        GenerationJob job({}, request);
        job.createdAt = Date::now() + double(++m_jobs);
        job.status = JobStatus::failed;
        return insert(job);
    }
    const Asset *make(MediaType type, const StoryShot &shot)
    {
        // The job stays marked as failed; it is the generation with its asset that makes the
        // result show.
        const GenerationJob *job = order(shot, type);
        const Asset *made = add(type);
        insert(Generation(made->id, *job, {}, nullptr, 0, {}));
        return made;
    }
    void setTrashed(const Asset *asset, bool trashed)
    {
        store.library()->edit(
            [&](Edit &edit) { edit.set(asset, &Asset::deletedAt, trashed ? std::optional(Date::now()) : std::nullopt); });
    }
    bool changeShot(int index, const std::function<void(StoryShot &)> &change, const QString &step = u"Edit Shot"_s)
    {
        return sequences.changeStoryboard(film->id, step, [&](Storyboard &plan) { change(plan.shots[index]); });
    }
    void undo() { waited(store.library()->history().apply(store.library(), HistoryAction::undo)); }

    SavedSequences sequences{store};
    const ClipSequence *film;

private:
    int m_jobs = 0;
};

} // namespace

TEST_F(StoryShotsTest, ShowWhatTheUserDecidedLast)
{
    EXPECT_EQ(still(tables(), shot(0)), nullptr);
    const Asset *first = make(MediaType::image, shot(0));
    const Asset *second = make(MediaType::image, shot(0));
    const Asset *moving = make(MediaType::video, shot(0));
    EXPECT_EQ(still(tables(), shot(0)), second);
    EXPECT_EQ(clip(tables(), shot(0)), moving);
    EXPECT_EQ(still(tables(), shot(1)), nullptr);

    const Asset *chosen = add(MediaType::image);
    const auto choose = [&](const std::optional<Date> &date) {
        changeShot(0, [&](StoryShot &shot) {
            shot.stillID = chosen->id;
            shot.stillDate = date;
        });
    };
    // An undated choice loses to a still that was made. With the date of the second still's job
    // the choice is as new as that one, and the tie goes to the user.
    choose({});
    EXPECT_EQ(still(tables(), shot(0)), second);
    choose(tables().shotJobs.of(shot(0).id)[1]->createdAt); // the first is the clip's
    EXPECT_EQ(still(tables(), shot(0)), chosen);
    const Asset *third = make(MediaType::image, shot(0));
    EXPECT_EQ(still(tables(), shot(0)), third);

    EXPECT_EQ(newerJob(tables(), shot(0), ShotPart::still), nullptr);

    // What is in the Trash gives way to what was there before.
    for (const auto &[trashed, left] : {std::pair(third, chosen), {chosen, second}, {second, first}, {first, nullptr}}) {
        // The trashed ones add up: by the last round all four are gone and no still is left.
        setTrashed(trashed, true);
        EXPECT_EQ(still(tables(), shot(0)), left);
    }
    setTrashed(third, false);
    EXPECT_EQ(still(tables(), shot(0)), third);
}

TEST_F(StoryShotsTest, ANewerJobTellsHowItStands)
{
    const Asset *made = make(MediaType::image, shot(0));
    const GenerationJob *failed = order(shot(0));
    EXPECT_EQ(newerJob(tables(), shot(0), ShotPart::still), failed);
    EXPECT_EQ(newerJob(tables(), shot(0), ShotPart::clip), nullptr);
    EXPECT_FALSE(isBeingMade(tables(), shot(0), ShotPart::still));
    store.library()->edit([&](Edit &edit) { edit.set(failed, &GenerationJob::status, JobStatus::queued); });
    EXPECT_TRUE(isBeingMade(tables(), shot(0), ShotPart::still));
    changeShot(0, [&](StoryShot &shot) {
        shot.stillID = made->id;
        // The choice is dated like the newest job, so that job no longer counts as newer, though
        // it is still queued.
        shot.stillDate = failed->createdAt;
    });
    EXPECT_EQ(newerJob(tables(), shot(0), ShotPart::still), nullptr);
}

TEST_F(StoryShotsTest, TheFilmPlaysTheClipsOfItsShots)
{
    const Asset *ship = make(MediaType::video, shot(1));
    const Asset *other = add(MediaType::video);
    // Lays a clip that belongs to no shot. It has to stay in the film, behind the clips of the
    // shots.
    sequences.changeSequence(
        film->id, u"Lay"_s, [&](SequenceDraft &draft) { draft.clips = {{.id = QUuid::createUuid(), .assetID = other->id}}; });
    const std::size_t steps = store.library()->history().undo().size();
    sequences.followShots(film->id);
    EXPECT_EQ(played(), (QList{ship->id, other->id}));
    // The entry takes the ID of its shot, which ties the two together when shots move or go.
    EXPECT_EQ(film->clips().first().id, shot(1).id);

    QSignalSpy changes(store.library().get(), &Library::changed);
    // Nothing is new, so the second call must not even write. The first one wrote without leaving
    // an undo step.
    sequences.followShots(film->id);
    EXPECT_EQ(changes.size(), 0);
    EXPECT_EQ(store.library()->history().undo().size(), steps);

    // A trim belongs to the clip, wherever its shot goes.
    sequences.changeSequence(film->id, u"Trim Clip"_s, [](SequenceDraft &draft) { draft.clips.first().start = 1; });
    const Asset *quay = make(MediaType::video, shot(0));
    sequences.followShots(film->id);
    EXPECT_EQ(played(), (QList{quay->id, ship->id, other->id}));
    // changeStoryboard lays the film anew by itself, with no call of followShots. From here on
    // `shot(0)` is the ship's.
    sequences.changeStoryboard(film->id, u"Move Shot"_s, [](Storyboard &plan) { plan.shots.swapItemsAt(0, 1); });
    EXPECT_EQ(played(), (QList{ship->id, quay->id, other->id}));
    EXPECT_EQ(film->clips().first().start, 1);

    // One in the Trash keeps it as well, unless the shot is animated again.
    setTrashed(ship, true);
    sequences.followShots(film->id);
    EXPECT_EQ(played().first(), ship->id);
    // The new clip takes the old one's place and starts at 0, since the trim at 1 belonged to the
    // trashed clip.
    const Asset *again = make(MediaType::video, shot(0));
    sequences.followShots(film->id);
    EXPECT_EQ(played().first(), again->id);
    EXPECT_EQ(film->clips().first().start, 0);
}

TEST_F(StoryShotsTest, UndoBringsBackAShotWithItsTrimmedClip)
{
    const QUuid quay = make(MediaType::video, shot(0))->id;
    const QUuid ship = make(MediaType::video, shot(1))->id;
    sequences.followShots(film->id);
    sequences.changeSequence(film->id, u"Trim Clip"_s, [](SequenceDraft &draft) { draft.clips.first().end = 2; });
    sequences.changeStoryboard(film->id, u"Remove Shot"_s, [](Storyboard &plan) { plan.shots.removeFirst(); });
    EXPECT_EQ(played(), QList{ship});
    // One undo brings back both the shot and its film entry, so removing a shot has to store the
    // two in a single step.
    undo();
    EXPECT_EQ(played(), (QList{quay, ship}));
    EXPECT_EQ(film->clips().first().end, 2);

    // A clip that arrived for a shot goes with it when Undo takes the shot back.
    sequences.changeStoryboard(film->id, u"Add Shot"_s, [](Storyboard &plan) { plan.shots.append({.id = QUuid::createUuid()}); });
    const QUuid late = make(MediaType::video, shot(2))->id;
    // Laying the clip makes no undo step, so the undo below takes back Add Shot itself.
    sequences.followShots(film->id);
    EXPECT_EQ(played(), (QList{quay, ship, late}));
    undo();
    sequences.followShots(film->id);
    EXPECT_EQ(played(), (QList{quay, ship}));
}

TEST_F(StoryShotsTest, UndoOfATextLeavesTheStillThatCameSince)
{
    changeShot(0, [](StoryShot &shot) { shot.picture = u"A harbour"_s; });
    const Asset *made = make(MediaType::image, shot(0));
    // The undo puts back the plan only. The still isn't part of it but is found through the job
    // that names the shot's ID.
    undo();
    EXPECT_EQ(shot(0).picture, u"A quay"_s);
    EXPECT_EQ(still(tables(), shot(0)), made);
}

TEST_F(StoryShotsTest, APlanIsWrittenOnlyWhenItChanges)
{
    const QStringList before = undoSteps();
    const Date date = film->updatedAt;
    // A change that leaves the plan as it was counts as done but writes nothing, so not even the
    // date moves.
    EXPECT_TRUE(changeShot(0, [](StoryShot &) {}));
    EXPECT_EQ(film->updatedAt, date);
    // An empty step name saves the change without an undo step.
    EXPECT_TRUE(changeShot(0, [](StoryShot &shot) { shot.motion = u"It rains"_s; }, {}));
    EXPECT_EQ(undoSteps(), before);
    EXPECT_EQ(shot(0).motion, u"It rains"_s);

    QSignalSpy failures(&store, &LibraryStore::failed);
    // The exception doesn't reach the caller; it turns into `false` and one failure signal.
    EXPECT_FALSE(changeShot(0, [](StoryShot &) { throw PeloraError(u"No."_s); }));
    EXPECT_EQ(failures.size(), 1);

    store.library()->edit([&](Edit &edit) { edit.set(film, &ClipSequence::storyboardData, QByteArray("{damaged")); });
    // A plan that can't be read is left as it is, and the call still returns true.
    EXPECT_TRUE(sequences.changeStoryboard(film->id, u"Style"_s, [](Storyboard &plan) { plan.style = u"Noir"_s; }));
    sequences.followShots(film->id);
    EXPECT_EQ(film->storyboardData, QByteArray("{damaged"));
}

TEST_F(StoryShotsTest, AClipAddedToTheFilmBecomesItsLastShot)
{
    const QUuid quay = make(MediaType::video, shot(0))->id, other = add(MediaType::video)->id, added = add(MediaType::video)->id;
    sequences.changeSequence(
        film->id, u"Lay"_s, [&](SequenceDraft &draft) { draft.clips = {{.id = QUuid::createUuid(), .assetID = other}}; });
    sequences.addToSequence(film->id, {added});
    ASSERT_EQ(shots().size(), 3);
    EXPECT_EQ(clip(tables(), shot(2))->id, added);
    // Adding also lays the quay, which no call had put into the film yet. The second shot has no
    // clip and is skipped, and `other` stays last as it has no shot.
    EXPECT_EQ(played(), (QList{quay, added, other}));
    undo();
    EXPECT_EQ(shots().size(), 2);
}

TEST_F(StoryShotsTest, MentionedReferences)
{
    const QUuid project = QUuid::createUuid(), elsewhere = QUuid::createUuid();
    const auto save = [&](const QString &name, const std::optional<QUuid> &projectID) {
        return insert(SavedReference(name, u"Generic"_s, projectID, {}, {}, {}));
    };
    const SavedReference *global = save(u"Anna"_s, {});
    const SavedReference *own = save(u"Anna"_s, project);
    const SavedReference *ofFilm = save(u"anna"_s, elsewhere);
    const SavedReference *quay = save(u"Old Quay"_s, {});
    save(u"Bob"_s, elsewhere);
    // Names match whatever their case and spaces, so `@oldquay` finds Old Quay, and a reference
    // named twice comes once, in the order of the text. Bob belongs to another project and Nobody
    // isn't saved, so both are passed over.
    const QString text = u"@oldquay: @Bob and @ANNA, with @anna and @Nobody"_s;
    // Three references are called Anna. The one passed in by its ID goes first, even from another
    // project, then the project's own, then the global one.
    EXPECT_EQ(storyReferences(tables(), text, {ofFilm->id}, project), (Rows<SavedReference>{quay, ofFilm}));
    EXPECT_EQ(storyReferences(tables(), text, {}, project), (Rows<SavedReference>{quay, own}));
    EXPECT_EQ(storyReferences(tables(), text, {}, {}), (Rows<SavedReference>{quay, global}));
}
