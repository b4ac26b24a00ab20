/*
 * Works out what a storyboard's shots show, which saved references a text mentions, and which
 * clips the film plays. Stills and clips follow one rule in shown(): the user's choice holds until
 * a later job has brought a usable result. inShotOrder() builds on that to bring the film's list
 * of clips in line with the plan. These functions only read the tables; storing a result is left
 * to the caller.
 */
#include "store/story_shots.h"

#include "model/references.h"
#include "store/lookups.h"

#include <algorithm>
#include <limits>

static Rows<GenerationJob> jobs(const Tables &tables, const StoryShot &shot, ShotPart part)
{
    Rows<GenerationJob> jobs = tables.shotJobs.of(shot.id); // newest first
    // Removing keeps the order, newest first, on which shown() and newerJob() rely.
    jobs.removeIf([&](const GenerationJob *job) { return job->animates != (part == ShotPart::clip); });
    return jobs;
}

namespace {

struct Shown {
    const Asset *asset = nullptr;
    // Before any date, so that without a dated choice every job counts as later.
    double since = -std::numeric_limits<double>::infinity(); // when the user decided on it
};

} // namespace

static Shown shown(const Tables &tables, const StoryShot &shot, ShotPart part)
{
    const bool moves = part == ShotPart::clip;
    const MediaType type = moves ? MediaType::video : MediaType::image;
    const std::optional<QUuid> &chosenID = moves ? shot.clipID : shot.stillID;
    const std::optional<Date> &chosenAt = moves ? shot.clipDate : shot.stillDate;
    Shown chosen;
    if (const Asset *asset = tables.assets.record(chosenID.value_or(QUuid())); isLive(asset, type))
        chosen = {asset, chosenAt ? chosenAt->seconds : chosen.since};
    // With a choice made at 100 and jobs at 130, 120 and 90, where the first has no live output,
    // the result of 120 is shown. Without that one, the loop would stop at 90 and the choice would
    // stay. A job of the very same time doesn't replace it.
    for (const GenerationJob *job : jobs(tables, shot, part)) {
        if (job->createdAt.seconds <= chosen.since)
            break;
        for (const Asset *made : outputs(tables, *job)) {
            if (isLive(made, type))
                return {made, job->createdAt.seconds};
        }
    }
    return chosen;
}

const Asset *still(const Tables &tables, const StoryShot &shot)
{
    return shown(tables, shot, ShotPart::still).asset;
}

const Asset *clip(const Tables &tables, const StoryShot &shot)
{
    return shown(tables, shot, ShotPart::clip).asset;
}

const GenerationJob *newerJob(const Tables &tables, const StoryShot &shot, ShotPart part)
{
    const GenerationJob *newest = jobs(tables, shot, part).value(0);
    // In the example in shown(), this is the job of 130: newer than what is shown, but with
    // nothing to show.
    return newest && newest->createdAt.seconds > shown(tables, shot, part).since ? newest : nullptr;
}

bool isBeingMade(const Tables &tables, const StoryShot &shot, ShotPart part)
{
    return std::ranges::any_of(jobs(tables, shot, part), &GenerationJob::isActive);
}

Rows<SavedReference> storyReferences(
    const Tables &tables, const QString &text, const QList<QUuid> &referenceIDs, const std::optional<QUuid> &projectID)
{
    const QStringList names = ReferenceMentions::dropped(text, {});
    if (names.isEmpty())
        return {};
    Rows<SavedReference> candidates;
    // The order of the candidates decides between references of the same name, as the search below
    // takes the first: those listed by ID, then the project's, then those without a project.
    for (const QUuid &id : referenceIDs) {
        if (const SavedReference *reference = tables.savedReferences.record(id))
            candidates.append(reference);
    }
    const auto append = [&](const std::optional<QUuid> &place) {
        std::ranges::copy_if(tables.savedReferences.rows(), std::back_inserter(candidates),
            [&](const SavedReference *reference) { return reference->projectID == place; });
    };
    if (projectID)
        append(projectID);
    append(std::nullopt);

    Rows<SavedReference> mentioned;
    for (const QString &name : names) {
        const auto found = std::ranges::find(candidates, ReferenceMentions::key(name),
            [](const SavedReference *reference) { return ReferenceMentions::key(ReferenceBinding::handle(reference->name)); });
        if (found != candidates.end())
            mentioned.append(*found);
    }
    return mentioned;
}

QList<SequenceClip> inShotOrder(const Tables &tables, const Storyboard &storyboard, const QList<SequenceClip> &clips)
{
    QList<SequenceClip> ordered;
    QSet<QUuid> shots;
    for (const StoryShot &shot : storyboard.shots) {
        shots.insert(shot.id);
        const auto entry = std::ranges::find(clips, shot.id, &SequenceClip::id);
        const Asset *played = entry == clips.end() ? nullptr : tables.assets.record(entry->assetID);
        const Asset *clip = ::clip(tables, shot);
        // Another clip gets a fresh entry under the shot's ID, so whatever else the old entry held
        // is not carried over to it.
        if (clip && played != clip)
            ordered.append({.id = shot.id, .assetID = clip->id});
        else if (clip || (played && played->deletedAt)) // what is in the Trash may come back
            ordered.append(*entry);
    }
    for (const SequenceClip &entry : clips) {
        // An entry that a job was made for belongs to a shot that Undo took back.
        if (!shots.contains(entry.id) && !tables.shotJobs.first(entry.id))
            ordered.append(entry);
    }
    return ordered;
}
