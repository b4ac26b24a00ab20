#include "store/story_shots.h"

#include "model/references.h"
#include "store/lookups.h"

#include <algorithm>

static Rows<GenerationJob> jobs(const Tables &tables, const QUuid &shotID, bool animates)
{
    Rows<GenerationJob> jobs = tables.shotJobs.of(shotID);
    jobs.removeIf([&](const GenerationJob *job) { return job->animates != animates; });
    return jobs;
}

Rows<GenerationJob> stillJobs(const Tables &tables, const QUuid &shotID)
{
    return jobs(tables, shotID, false);
}

Rows<GenerationJob> clipJobs(const Tables &tables, const QUuid &shotID)
{
    return jobs(tables, shotID, true);
}

static const Asset *newest(const Tables &tables, MediaType type, const Rows<GenerationJob> &jobs,
    const std::optional<QUuid> &chosenID, const std::optional<Date> &chosenAt)
{
    const Asset *chosen = chosenID ? tables.assets.record(*chosenID) : nullptr;
    if (!isLive(chosen, type))
        chosen = nullptr;
    for (const GenerationJob *job : jobs) {
        if (chosen && chosenAt && *chosenAt >= job->createdAt)
            break;
        for (const Asset *made : outputs(tables, *job)) {
            if (isLive(made, type))
                return made;
        }
    }
    return chosen;
}

const Asset *still(const Tables &tables, const StoryShot &shot)
{
    return newest(tables, MediaType::image, stillJobs(tables, shot.id), shot.stillID, shot.stillDate);
}

const Asset *clip(const Tables &tables, const StoryShot &shot)
{
    return newest(tables, MediaType::video, clipJobs(tables, shot.id), shot.clipID, shot.clipDate);
}

Rows<SavedReference> storyReferences(
    const Tables &tables, const QString &text, const QList<QUuid> &referenceIDs, const std::optional<QUuid> &projectID)
{
    Rows<SavedReference> candidates;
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
    for (const QString &name : ReferenceMentions::dropped(text, {})) {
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
