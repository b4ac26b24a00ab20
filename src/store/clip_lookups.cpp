/*
 * Answers questions about clips by walking the stored links between items. Links name their ends
 * by id, so each walk gathers ids first and looks up records last, where clips that aren't live
 * drop out. The scene functions build on each other: continued() and continuation() take one step,
 * continuationChain() repeats them in both directions, and joinOrder() uses the chain to sort a
 * selection. The sequence functions filter stored entries in the same way, without changing the
 * sequence.
 */
#include "store/clip_lookups.h"

#include "base/text.h"
#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/lookups.h"

#include <algorithm>

// The member pointer says which end of a link is wanted, so parents() and children() share this
// loop. Links of other types are passed over and the order is kept.
static QList<QUuid> linked(const Rows<AssetRelationship> &links, RelationshipType type, QUuid AssetRelationship::*end)
{
    QList<QUuid> ids;
    for (const AssetRelationship *link : links) {
        if (fromRawText<RelationshipType>(link->relationshipType) == type)
            ids.append(link->*end);
    }
    return ids;
}

QList<QUuid> parents(const Tables &tables, const QUuid &id, RelationshipType type)
{
    return linked(tables.parentEdges.of(id), type, &AssetRelationship::parentAssetID);
}

QList<QUuid> children(const Tables &tables, const QUuid &id, RelationshipType type)
{
    return linked(tables.childEdges.of(id), type, &AssetRelationship::childAssetID);
}

static Rows<Asset> liveClips(const Tables &tables, const QList<QUuid> &ids)
{
    Rows<Asset> clips;
    for (const QUuid &id : ids) {
        if (const Asset *clip = tables.assets.record(id); isLive(clip, MediaType::video))
            clips.append(clip);
    }
    return clips;
}

static bool isOlder(const Asset *a, const Asset *b)
{
    return a->createdAt < b->createdAt;
}

// Goes back two links: from the clip to the picture it was animated from, and from that to the
// clip whose frame it was. The picture is used by id alone, so it needs no record.
const Asset *continued(const Tables &tables, const Asset &clip)
{
    QList<QUuid> sources;
    for (const QUuid &frame : parents(tables, clip.id, RelationshipType::imageToVideo))
        sources += parents(tables, frame, RelationshipType::frameOf);
    return liveClips(tables, sources).value(0);
}

const Asset *continuation(const Tables &tables, const Asset &clip)
{
    QList<QUuid> animated;
    for (const QUuid &frame : children(tables, clip.id, RelationshipType::frameOf))
        animated += children(tables, frame, RelationshipType::imageToVideo);
    const Rows<Asset> clips = liveClips(tables, animated);
    // The greatest by age order is the newest clip. Of clips with the same date, the first is
    // taken.
    return clips.isEmpty() ? nullptr : std::ranges::max(clips, isOlder);
}

Rows<Asset> continuationChain(const Tables &tables, const Asset &clip)
{
    // If B continues A and C continues B, a call with B puts A before it and C after it, which
    // gives A, B, C. Both loops share the set of seen ids, so a clip that was reached backwards
    // isn't added again forwards.
    Rows<Asset> chain{&clip};
    QSet<QUuid> seen{clip.id}; // links may form a loop
    for (const Asset *link = &clip; (link = continued(tables, *link)) && !seen.contains(link->id); seen.insert(link->id))
        chain.prepend(link);
    for (const Asset *link = &clip; (link = continuation(tables, *link)) && !seen.contains(link->id); seen.insert(link->id))
        chain.append(link);
    return chain;
}

Rows<Asset> joinOrder(const Tables &tables, const Rows<Asset> &assets)
{
    Rows<Asset> clips = assets;
    clips.removeIf([](const Asset *asset) { return !isLive(asset, MediaType::video); });
    if (clips.isEmpty())
        return {};
    // A set, so that a clip given twice counts once when the sizes are compared.
    const QSet<const Asset *> chosen(clips.begin(), clips.end());
    // The scene is reduced to the chosen clips. Of A, B, C with A and C chosen, A and C remain and
    // the sizes match. With a clip D from elsewhere chosen too, two remain of three, and the dates
    // decide instead.
    Rows<Asset> scene = continuationChain(tables, *clips.first());
    scene.removeIf([&](const Asset *clip) { return !chosen.contains(clip); });
    if (scene.size() == chosen.size())
        return scene;
    // Clips with equal dates keep the order in which they were given.
    std::stable_sort(clips.begin(), clips.end(), isOlder);
    return clips;
}

const Asset *clipWithSound(const Tables &tables, const GenerationJob &job)
{
    QList<QUuid> made;
    for (const Asset *output : outputs(tables, job)) {
        if (output->type() == MediaType::audio)
            made += children(tables, output->id, RelationshipType::soundFrom);
    }
    return liveClips(tables, made).value(0);
}

std::optional<SoundMaking> soundMaking(const Tables &tables, const Asset &clip, const FalCatalog &catalog, bool ownKeyAllowed)
{
    if (clip.type() != MediaType::video || tables.generationIndex.copyOfFirst(clip.id))
        return std::nullopt;
    const QList<QUuid> sounds = parents(tables, clip.id, RelationshipType::soundFrom);
    // Only the first sound link counts, even if the clip has several.
    const Asset *sound = sounds.isEmpty() ? nullptr : tables.assets.record(sounds.first());
    const Generation *generation = sound ? tables.generationIndex.first(sound->id) : nullptr;
    if (!generation || generation->isImported())
        return std::nullopt;

    // The outputs of a job share its cost. A pasted copy is none of them.
    const Rows<Generation> shares =
        generation->isCopy() ? Rows<Generation>{generation} : tables.jobGenerations.of(generation->jobID);
    const QString model = catalog.displayName(generation->model);
    // Sums the shares and rounds to a millionth at the end, so that 9.999999999999998 is shown as
    // 10.
    double credits = 0;
    for (const Generation *share : shares) {
        // One share without credits makes the sum meaningless, so the cost text of the sound's own
        // generation is used instead.
        if (!share->credits)
            return SoundMaking{model, generation->costBrief(ownKeyAllowed)};
        credits += *share->credits;
    }
    // Thirds of a credit don't add up exactly.
    return SoundMaking{model, Spend::credits(std::round(credits * 1e6) / 1e6)};
}

QList<std::pair<SequenceClip, const Asset *>> sequenceClips(const Tables &tables, const ClipSequence &sequence)
{
    // Entries are paired one by one, so a clip that stands twice in the sequence is here twice.
    QList<std::pair<SequenceClip, const Asset *>> entries;
    for (const SequenceClip &entry : sequence.clips()) {
        if (const Asset *asset = tables.assets.record(entry.assetID); isLive(asset, MediaType::video))
            entries.append({entry, asset});
    }
    return entries;
}

double sequenceLength(const Tables &tables, const ClipSequence &sequence)
{
    QList<double> lengths;
    for (const auto &[entry, asset] : sequenceClips(tables, sequence))
        lengths.append(playedLength(entry, *asset));
    return SequenceLayout::length(lengths, seconds(sequence.cut()));
}

QList<std::pair<SequenceSound, const Asset *>> sequenceSounds(const Tables &tables, const ClipSequence &sequence)
{
    QList<std::pair<SequenceSound, const Asset *>> beds;
    for (const SequenceSound &bed : sequence.sounds()) {
        const Asset *asset = tables.assets.record(bed.assetID);
        // A sound bed may be a video too, of which the sequence then uses the sound.
        if (isLive(asset, MediaType::audio) || isLive(asset, MediaType::video))
            beds.append({bed, asset});
    }
    return beds;
}
