#pragma once

#include "model/sequence.h"
#include "model/storyboard.h"
#include "store/library_store.h"

// A sequence while it is being changed, with its lists read.
struct SequenceDraft {
    QString title;
    QList<SequenceClip> clips;
    QList<SequenceSound> sounds;
    QString transition;
    double clipVolume = 1;
    std::optional<Date> deletedAt;
    std::optional<Storyboard> storyboard; // none, too, for a plan that can't be read, which stays as it is
    bool gesture = false;                 // has ended, which is a step of Undo even where it began
};

// The library's sequences. Nobody else changes one. What they play is told by store/clip_lookups.h.
class SavedSequences {
public:
    explicit SavedSequences(LibraryStore &store)
        : m_store(store)
    {
    }

    using Change = std::function<void(SequenceDraft &)>;
    // One step of Undo, if anything is different afterwards. When the change throws or can't be saved, the window says why, and
    // this returns false.
    bool changeSequence(const QUuid &id, const QString &step, const Change &change);
    // The same in an edit of the caller's, who decides on the step and shows what goes wrong. A list that can't be read is kept
    // aside before another one takes its place. Returns whether anything is different now; only then does the date change.
    bool changeSequence(Edit &edit, const ClipSequence &sequence, const Change &change) const;

    // Changes the plan of a film, and what it plays with it: one step of Undo, or none without a name. It does nothing when the
    // plan is still the same, or can't be read. Returns false when it failed, and the window says why.
    bool changeStoryboard(const QUuid &id, const QString &step, const std::function<void(Storyboard &)> &change);
    // Has a film play the newest clips of its shots, in their order. This is no step of Undo. When it fails, the next call tries
    // again; it writes only what is different.
    void followShots(const QUuid &id);

    // These leave out what is in the Trash or of another kind; when nothing is left, they do nothing. On a storyboard each clip
    // becomes a shot.
    void addToSequence(const QUuid &id, const QList<QUuid> &clipIDs);
    // Lays the sounds end to end after the last one that is there. `lengthOf` tells how many seconds the file of a sound or clip
    // lasts.
    void addSounds(const QUuid &id, const QList<QUuid> &soundIDs, const std::function<double(const Asset &)> &lengthOf);

    void renameSequence(const QUuid &id, const QString &title); // throws PeloraError
    void trashSequence(const QUuid &id);
    void restoreSequence(const QUuid &id);

    // These throw PeloraError. A sequence without a title gets a number.
    QUuid createSequence(
        const QList<QUuid> &clipIDs, const std::optional<QUuid> &projectID, const std::optional<QString> &title = {});
    void deletePermanently(const QUuid &id); // can't be undone; clips and sounds stay in the library

private:
    LibraryStore &m_store;
};
