#pragma once

#include "library/library_tables.h"
#include "model/sequence.h"

class FalCatalog;

// What tiles, menus and the editing tools ask about clips and sounds. Null where there is none.

// The items from which an item was made in this way, and those made from it, in the order in which their links came.
QList<QUuid> parents(const Tables &tables, const QUuid &id, RelationshipType type);
QList<QUuid> children(const Tables &tables, const QUuid &id, RelationshipType type);

// A clip continues another when it was animated from a saved frame of that one. The frame's picture may be gone; a clip in the
// Trash is no link.
const Asset *continued(const Tables &tables, const Asset &clip);
const Asset *continuation(const Tables &tables, const Asset &clip);     // the newest clip that continues this one
Rows<Asset> continuationChain(const Tables &tables, const Asset &clip); // the clip's whole scene, in play order
// The live clips among these: in the order of their scene if they all belong to one, and else the oldest first.
Rows<Asset> joinOrder(const Tables &tables, const Rows<Asset> &assets);

// The clip under which the sound of a job was laid.
const Asset *clipWithSound(const Tables &tables, const GenerationJob &job);
// Which model made the sound that was laid under a clip, and what that job cost.
struct SoundMaking {
    QString model;
    QString cost;
    bool operator==(const SoundMaking &) const = default;
};
std::optional<SoundMaking> soundMaking(const Tables &tables, const Asset &clip, const FalCatalog &catalog, bool ownKeyAllowed);

// The entries of a sequence that can play, with their assets. The others stay stored, and come back from the Trash with theirs.
QList<std::pair<SequenceClip, const Asset *>> sequenceClips(const Tables &tables, const ClipSequence &sequence);
double sequenceLength(const Tables &tables, const ClipSequence &sequence); // in seconds, by the recorded lengths
QList<std::pair<SequenceSound, const Asset *>> sequenceSounds(const Tables &tables, const ClipSequence &sequence);
