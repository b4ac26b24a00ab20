#pragma once

#include "library/library_tables.h"
#include "model/sequence.h"
#include "model/storyboard.h"

// What belongs to the shots of a film. Its plan is changed by `SavedSequences::changeStoryboard`.

// What each shot gets: a picture, and a clip that begins with it.
enum class ShotPart { still, clip };

// What a shot shows, or null: what the user decided last, be it by an order or by choosing an item. What is in the Trash gives
// way to what was there before.
const Asset *still(const Tables &tables, const StoryShot &shot);
const Asset *clip(const Tables &tables, const StoryShot &shot);

// The newest job that was ordered for it, unless what the shot shows is newer, or was made by it; or null.
const GenerationJob *newerJob(const Tables &tables, const StoryShot &shot, ShotPart part);
bool isBeingMade(const Tables &tables, const StoryShot &shot, ShotPart part); // a job for it is queued or running

// The saved references that a text mentions, in its order, each once. `referenceIDs` are those of the film, which come first
// when several have the same name. Names that no reference has are left out.
Rows<SavedReference> storyReferences(
    const Tables &tables, const QString &text, const QList<QUuid> &referenceIDs, const std::optional<QUuid> &projectID);

// What the film plays: the clips of its shots in their order, as they are trimmed in `clips`, and behind them what else is there.
// The entry of a shot has its id.
QList<SequenceClip> inShotOrder(const Tables &tables, const Storyboard &storyboard, const QList<SequenceClip> &clips);
