/*
 * Turns a stored sequence into a timeline of pictures and sounds, and can save that timeline as a
 * new clip. renderSequence() first copies the entries and sources it needs out of the tables.
 * composed() then waits for the facts of each file, lines up the clips and lays the sounds under
 * them. exportSequence() passes the same rendering on to be saved, so a file is built in the same
 * way as what is played.
 */
#include "video/sequence_render.h"

#include "base/task.h"
#include "store/clip_lookups.h"
#include "store/lookups.h"
#include "video/clip_track.h"

using namespace std::chrono_literals;

namespace {

// Holds for clips and sounds alike: a span of 40 ms is left out, one of exactly 50 ms plays.
constexpr MediaTime shortestPiece = 50ms;
constexpr MediaTime lastFade = 1s; // of a bed that the end of the sequence cuts off

struct Clip {
    SequenceClip entry;
    EditSource source;
    // The first frame shows again what the clip before ended with, so it is skipped.
    bool repeatsFrame;
};

struct Bed {
    SequenceSound entry;
    EditSource source;
};

// The part of its file that an entry asks for.
template<class Entry>
std::pair<MediaTime, MediaTime> spanOf(const Entry &entry, const MediaFacts &facts)
{
    // A negative start counts as 0, and both ends stop at the file's length: a start of 12 s
    // without an end gives 10 to 10 in a file of 10 s. An end before the start isn't put right
    // here; the callers drop such a span by its length.
    return {std::min(mediaTime(std::max(entry.start, 0.0)), facts.length),
        entry.end ? std::min(mediaTime(*entry.end), facts.length) : facts.length};
}

void lay(Timeline &timeline, const Bed &bed, const MediaFacts &facts)
{
    const auto [from, to] = spanOf(bed.entry, facts);
    SoundPiece piece{bed.source.file, from, to, mediaTime(std::max(bed.entry.at, 0.0))};
    piece.volume = float(std::clamp(bed.entry.volume, 0.0, 1.0));
    // With a timeline of 20 s, a bed at 15 s that asks for 2 to 12 has room for 5 s, so it plays 2
    // to 7 and fades over the last second. A bed placed at or past the end has no room and fails
    // the length check below.
    if (const MediaTime room = timeline.length - piece.at; to - from > room) {
        piece.to = from + room;
        piece.fadeOut = std::min(lastFade, room);
    }
    // A bed without sound is left out silently, whereas a clip without pictures stops the whole
    // rendering.
    if (facts.hasSound && piece.to - piece.from >= shortestPiece)
        timeline.sounds.append(piece);
}

// The lists are taken by value so that they live in the coroutine while it waits, whatever happens
// to the tables.
QCoro::Task<SequenceRender> composed(QList<Clip> clips, QList<Bed> beds, SequenceTransition transition, double clipVolume)
{
    if (clips.isEmpty())
        throw PeloraError(u"Add a clip to the sequence first."_s);
    ClipTrack track;
    QList<QUuid> playing;
    for (const Clip &clip : std::as_const(clips)) {
        const MediaFacts facts = co_await clip.source.facts;
        if (!facts.hasPictures)
            throw PeloraError(u"“%1” has no picture."_s.arg(clip.source.name));
        // Comes before the length check, so a clip that is then dropped as too short counts here,
        // too.
        track.countRate(facts);
        const std::pair<MediaTime, MediaTime> span = spanOf(clip.entry, facts);
        const MediaTime from = clip.repeatsFrame ? ClipTrack::afterRepeatedFrame(facts) : span.first;
        if (span.second - from >= shortestPiece) {
            track.add(clip.source.file, facts, from, span.second);
            // Keeps step with the pictures of the track, which the loop below reads by the same
            // index. If the second of three clips is too short, index 1 is the third clip in both.
            playing.append(clip.entry.id);
        }
    }
    if (track.isEmpty())
        throw PeloraError(u"The clips in this sequence are too short to play."_s);

    // The beds have to wait for this, since lay() cuts them at the length of the timeline.
    SequenceRender render{track.timeline(seconds(transition), clipVolume)};
    for (qsizetype i = 0; i < playing.size(); ++i)
        render.starts.insert(playing[i], secondsOf(render.timeline.pictures[i].at));
    for (const Bed &bed : std::as_const(beds)) {
        const MediaFacts facts = co_await bed.source.facts;
        lay(render.timeline, bed, facts);
    }
    co_return render;
}

QCoro::Task<Timeline> timelineOf(QCoro::Task<SequenceRender> rendering)
{
    const SequenceRender render = co_await rendering;
    co_return render.timeline;
}

// A clip that plays several times is one parent, also when its sound is a bed, too.
QList<LocalItem::Parent> parentsOf(const Tables &tables, const ClipSequence &sequence)
{
    QList<LocalItem::Parent> parents;
    QSet<QUuid> known;
    const auto add = [&](const Asset &asset, RelationshipType type) {
        // The first relationship found stays. Clips are gone through before sounds, so an asset
        // used as both counts as joinedFrom.
        if (!known.contains(asset.id))
            parents.append({asset.id, type});
        known.insert(asset.id);
    };
    for (const auto &[entry, clip] : sequenceClips(tables, sequence))
        add(*clip, RelationshipType::joinedFrom);
    for (const auto &[bed, sound] : sequenceSounds(tables, sequence))
        add(*sound, RelationshipType::soundFrom);
    return parents;
}

} // namespace

// The references are used up before the first wait.
QCoro::Task<SequenceRender> renderSequence(const LocalMedia &local, const Tables &tables, const ClipSequence &sequence)
{
    QList<Clip> clips;
    const Asset *before = nullptr;
    for (const auto &[entry, asset] : sequenceClips(tables, sequence)) {
        // Only the entry directly ahead counts. The frame is repeated just where the clip plays
        // from its very start after a plain cut; a later start has left it behind already.
        const bool continues = before && continued(tables, *asset) == before;
        clips.append({entry, local.source(*asset), continues && entry.start == 0 && sequence.cut() == SequenceTransition::cut});
        before = asset;
    }
    QList<Bed> beds;
    for (const auto &[entry, asset] : sequenceSounds(tables, sequence))
        beds.append({entry, local.source(*asset)});
    QCoro::Task<SequenceRender> composing = composed(clips, beds, sequence.cut(), sequence.clipVolume);
    co_return co_await composing;
}

QCoro::Task<QUuid> exportSequence(LocalMedia &local, QUuid id)
{
    const Tables &tables = local.requireReady();
    const ClipSequence &sequence = *required(tables.sequences, id);
    const QString name = sequence.title.trimmed().isEmpty() ? u"Sequence"_s : sequence.title;
    LocalItem item{sequence.projectID, name, parentsOf(tables, sequence), u"sequence.export"_s};
    // Runs after the clip is made, so it holds the id and looks the sequence up again; the
    // reference above may not last that long.
    item.more = [&tables, id](Edit &edit, const Asset &made) {
        if (const ClipSequence *produced = tables.sequences.record(id)) // the Trash may have been emptied meanwhile
            edit.set(produced, &ClipSequence::exportedAssetID, std::optional(made.id));
    };
    // A QCoro task starts running when it is called, so the tables and the sequence are read here,
    // before the first wait.
    QCoro::Task<QUuid> saving = local.saveLocalClip(timelineOf(renderSequence(local, tables, sequence)), item);
    co_return co_await saving;
}
