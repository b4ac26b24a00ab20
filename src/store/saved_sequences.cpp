/*
 * Changes saved sequences by letting a callback alter a draft and writing back the fields that
 * differ. The changeSequence() that takes an Edit compares and writes; the one that takes an ID
 * opens an edit around it and reports a PeloraError through the store's failed signal. Renaming
 * and creating let the error reach their caller instead. Where a sequence has a storyboard, its
 * shots rule the order of the clips, so these pass through inShotOrder() whenever shots are added
 * or changed.
 */
#include "store/saved_sequences.h"

#include "base/json.h"
#include "store/clip_lookups.h"
#include "store/lookups.h"
#include "store/sound_lookups.h"
#include "store/story_shots.h"

#include <QDateTime>

#include <algorithm>

namespace {

// What stands in a field that can't be read is somebody's work all the same.
void keepAside(const Folder &workspace, const ClipSequence &sequence, const QString &kind, const QByteArray &bytes)
{
    // With the time in its name, a list put aside later doesn't replace an earlier one, unless
    // both fall in the same second.
    const QString now = QDateTime::currentDateTime().toString(u"yyyy-MM-dd HHmmss"_s);
    workspace.write(u".pelora/%1 of sequence %2.damaged %3"_s.arg(kind, uuidText(sequence.id), now), bytes);
}

// The entry gets an ID of its own, so two entries of the same clip can be told apart.
SequenceClip entryOf(const QUuid &clipID)
{
    return {.id = QUuid::createUuid(), .assetID = clipID};
}

// Those that are outside the Trash, in the given order.
Rows<Asset> clips(const Tables &tables, const QList<QUuid> &ids)
{
    // Items that aren't videos are dropped too. An ID that is given twice yields its clip twice.
    Rows<Asset> clips;
    for (const QUuid &id : ids) {
        if (const Asset *clip = tables.assets.record(id); isLive(clip, MediaType::video))
            clips.append(clip);
    }
    return clips;
}

// The first number that no sequence of the project has, not even one in the Trash.
QString numberedTitle(const Tables &tables, const std::optional<QUuid> &projectID)
{
    QSet<QString> taken;
    for (const ClipSequence *sequence : tables.sequences.rows()) {
        if (sequence->projectID == projectID)
            taken.insert(sequence->title);
    }
    // Fills gaps: with "Sequence 1" and "Sequence 3" taken, it returns "Sequence 2". The loop ends
    // because only so many titles can be taken.
    for (int number = 1;; ++number) {
        if (const QString title = u"Sequence %1"_s.arg(number); !taken.contains(title))
            return title;
    }
}

} // namespace

bool SavedSequences::changeSequence(Edit &edit, const ClipSequence &sequence, const Change &change) const
{
    const SequenceDraft before{sequence.title, sequence.clips(), sequence.sounds(), sequence.transition, sequence.clipVolume,
        sequence.deletedAt, sequence.storyboard()};
    // The callback gets a copy, so that `before` still shows what is stored when the two are
    // compared.
    SequenceDraft draft = before;
    change(draft);

    // By setting gesture, a callback has the change count, and updatedAt written, even if no field
    // differs.
    bool changed = draft.gesture;
    const auto set = [&](auto ClipSequence::*member, const auto &value) {
        edit.set(&sequence, member, value);
        changed = true;
    };
    const auto setList = [&]<class Entry>(QByteArray ClipSequence::*member, const QString &kind, const QList<Entry> &entries) {
        // Bytes that are there but can't be decoded are about to be overwritten. They have to be
        // put aside first, since set() replaces them in the record.
        if (!decodeJsonIfValid<QList<Entry>>(sequence.*member) && !(sequence.*member).isEmpty()) {
            keepAside(m_store.requireLibrary().workspace(), sequence, kind, sequence.*member);
            Q_EMIT m_store.notice(u"The list of %1 in “%2” was damaged. It was kept in the workspace’s “.pelora” folder, and a "
                                  "new one begins."_s.arg(kind, sequence.title));
        }
        set(member, encodeJson(entries));
    };
    if (draft.title != before.title)
        set(&ClipSequence::title, draft.title);
    if (draft.clips != before.clips)
        setList(&ClipSequence::clipsData, u"clips"_s, draft.clips);
    if (draft.sounds != before.sounds)
        setList(&ClipSequence::soundsData, u"sounds"_s, draft.sounds);
    if (draft.transition != before.transition)
        set(&ClipSequence::transition, draft.transition);
    if (draft.clipVolume != before.clipVolume)
        set(&ClipSequence::clipVolume, draft.clipVolume);
    if (draft.deletedAt != before.deletedAt)
        set(&ClipSequence::deletedAt, draft.deletedAt);
    // A storyboard can be added or changed this way, but not taken away: a draft without one
    // leaves the stored one alone.
    if (draft.storyboard && draft.storyboard != before.storyboard)
        set(&ClipSequence::storyboardData, std::optional(encodeJson(*draft.storyboard)));
    if (changed)
        edit.set(&sequence, &ClipSequence::updatedAt, Date::now());
    return changed;
}

bool SavedSequences::changeSequence(const QUuid &id, const QString &step, const Change &change)
{
    try {
        // Inside the try, so that a refusal by requireLibrary() is reported the same way. True
        // only means that nothing was refused, since the result of the inner call isn't passed on.
        m_store.requireLibrary().edit({step, LibraryTable::sequences},
            [&](Edit &edit) { changeSequence(edit, *required(m_store.tables().sequences, id), change); });
        return true;
    } catch (const PeloraError &error) {
        Q_EMIT m_store.failed(error.message());
        return false;
    }
}

bool SavedSequences::changeStoryboard(const QUuid &id, const QString &step, const std::function<void(Storyboard &)> &change)
{
    const Tables &tables = m_store.tables();
    try {
        m_store.requireLibrary().edit({step, LibraryTable::sequences}, [&](Edit &edit) {
            changeSequence(edit, *required(tables.sequences, id), [&](SequenceDraft &draft) {
                // Without a storyboard nothing is changed, yet the method returns true.
                if (!draft.storyboard)
                    return;
                const Storyboard before = *draft.storyboard;
                change(*draft.storyboard);
                if (draft.storyboard == before)
                    return;
                // Shots that were there before and are no longer. A clip's entry shares its ID
                // with its shot, as addToSequence() sets it, so the entry goes too: if shots 1, 2
                // and 3 become 1 and 3, entry 2 is removed. Only what remains is then put in
                // order.
                QSet<QUuid> removed;
                for (const StoryShot &shot : before.shots)
                    removed.insert(shot.id);
                for (const StoryShot &shot : std::as_const(draft.storyboard->shots))
                    removed.remove(shot.id);
                draft.clips.removeIf([&](const SequenceClip &entry) { return removed.contains(entry.id); });
                draft.clips = inShotOrder(tables, *draft.storyboard, draft.clips);
            });
        });
        return true;
    } catch (const PeloraError &error) {
        Q_EMIT m_store.failed(error.message());
        return false;
    }
}

void SavedSequences::followShots(const QUuid &id)
{
    const Tables &tables = m_store.tables();
    const ClipSequence *sequence = tables.sequences.record(id);
    const std::optional<Storyboard> storyboard = sequence ? sequence->storyboard() : std::nullopt;
    if (!storyboard)
        return;
    const QList<SequenceClip> before = sequence->clips();
    const QList<SequenceClip> ordered = inShotOrder(tables, *storyboard, before);
    // Clips that are in order already need no edit, so updatedAt stays as it is.
    if (ordered == before)
        return;
    try {
        m_store.requireLibrary().edit(
            [&](Edit &edit) { changeSequence(edit, *sequence, [&](SequenceDraft &draft) { draft.clips = ordered; }); });
    } catch (const PeloraError &error) {
        // Only logged, where the other methods throw or emit failed().
        qWarning("%s", error.what());
    }
}

void SavedSequences::addToSequence(const QUuid &id, const QList<QUuid> &clipIDs)
{
    // The :: is needed, as the new variable hides the function of the same name from here on.
    const Rows<Asset> clips = ::clips(m_store.tables(), clipIDs);
    if (clips.isEmpty())
        return;
    changeSequence(id, clips.size() == 1 ? u"Add Clip"_s : u"Add Clips"_s, [&](SequenceDraft &draft) {
        for (const Asset *clip : clips) {
            SequenceClip entry = entryOf(clip->id);
            // The shot takes over the ID of the entry. This ties them together, and
            // changeStoryboard() finds the clips of removed shots by it.
            if (draft.storyboard)
                draft.storyboard->shots.append({.id = entry.id, .clipID = clip->id, .clipDate = Date::now()});
            draft.clips.append(entry);
        }
        if (draft.storyboard)
            draft.clips = inShotOrder(m_store.tables(), *draft.storyboard, draft.clips);
    });
}

void SavedSequences::addSounds(
    const QUuid &id, const QList<QUuid> &soundIDs, const std::function<double(const Asset &)> &lengthOf)
{
    const Tables &tables = m_store.tables();
    Rows<Asset> sounds;
    for (const QUuid &soundID : soundIDs) {
        // Asks for no media type, unlike clips(), so a live video is accepted here as well.
        if (const Asset *sound = tables.assets.record(soundID); isLive(sound))
            sounds.append(sound);
    }
    if (sounds.isEmpty())
        return;
    changeSequence(id, sounds.size() == 1 ? u"Add Sound"_s : u"Add Sounds"_s, [&](SequenceDraft &draft) {
        double at = 0;
        // The record is there: changeSequence() has looked it up with required() before it calls
        // this.
        for (const auto &[bed, asset] : sequenceSounds(tables, *tables.sequences.record(id))) {
            const double length = lengthOf(*asset);
            // Finds where the last sound stops. One at 10 that starts 2 seconds in and ends at 8,
            // in a file of 6 seconds, plays min(8, 6) - 2 = 4 seconds and stops at 14. Without an
            // end the file's length counts, and a start beyond the end gives 0 instead of a
            // negative length.
            at = std::max(at, bed.at + std::max(0.0, std::min(bed.end.value_or(length), length) - bed.start));
        }
        for (const Asset *sound : std::as_const(sounds)) {
            const bool isMusic = sound->type() == MediaType::audio && ::isMusic(tables, *sound);
            draft.sounds.append({.id = QUuid::createUuid(), .assetID = sound->id, .at = at, .volume = isMusic ? 0.6 : 1.0});
            // Each new sound is added uncut, so the next begins after its full length.
            at += lengthOf(*sound);
        }
    });
}

void SavedSequences::renameSequence(const QUuid &id, const QString &title)
{
    const QString trimmed = title.trimmed();
    if (trimmed.isEmpty())
        throw PeloraError(u"Give the sequence a name."_s);
    m_store.requireLibrary().edit({u"Rename Sequence"_s, LibraryTable::sequences}, [&](Edit &edit) {
        const ClipSequence &sequence = *required(m_store.tables().sequences, id);
        // Uses the form that takes an Edit, so that a refusal reaches the caller as PeloraError,
        // like that of an empty title.
        changeSequence(edit, sequence, [&](SequenceDraft &draft) { draft.title = trimmed; });
    });
}

void SavedSequences::trashSequence(const QUuid &id)
{
    // Only the date is set. Clips, sounds and storyboard stay in the record, so restoring just has
    // to clear it.
    changeSequence(id, u"Trash Sequence"_s, [](SequenceDraft &draft) { draft.deletedAt = Date::now(); });
}

void SavedSequences::restoreSequence(const QUuid &id)
{
    changeSequence(id, u"Restore Sequence"_s, [](SequenceDraft &draft) { draft.deletedAt.reset(); });
}

QUuid SavedSequences::createSequence(
    const QList<QUuid> &clipIDs, const std::optional<QUuid> &projectID, const std::optional<QString> &title)
{
    if (!m_store.library())
        throw PeloraError(u"Choose a workspace first."_s);
    const Tables &tables = m_store.tables();
    Rows<Asset> clips = ::clips(tables, clipIDs);
    // Several clips are put in the order of joinOrder(), not in that of the request.
    if (clipIDs.size() > 1)
        clips = joinOrder(tables, clips);
    QList<SequenceClip> entries;
    for (const Asset *clip : std::as_const(clips))
        entries.append(entryOf(clip->id));
    ClipSequence sequence(projectID, title.value_or(numberedTitle(tables, projectID)));
    sequence.clipsData = encodeJson(entries);
    // Read before the edit, which moves the sequence away.
    const QUuid id = sequence.id;
    m_store.library()->edit({u"New Sequence"_s, LibraryTable::sequences}, [&](Edit &edit) { edit.insert(std::move(sequence)); });
    Q_EMIT m_store.used(u"sequence.create"_s);
    return id;
}

void SavedSequences::deletePermanently(const QUuid &id)
{
    Library &library = m_store.requireLibrary();
    // Comes before the history is cleared, so that a removal that throws leaves the steps of Undo
    // in place.
    library.edit([&](Edit &edit) { edit.remove(required(library.tables().sequences, id)); });
    library.history().clear(); // its steps may name the sequence
}
