#include "video/clip_edits.h"

#include "base/task.h"
#include "store/clip_lookups.h"
#include "video/clip_track.h"

namespace {

constexpr float ownSoundUnderneath = 0.35F;

const Asset &requireClip(const Tables &tables, const QUuid &id, const QString &refusal)
{
    const Asset *clip = tables.assets.record(id);
    if (!isLive(clip, MediaType::video))
        throw PeloraError(refusal);
    return *clip;
}

QCoro::Task<Timeline> trimmed(EditSource clip, double from, double to)
{
    const MediaFacts facts = co_await clip.facts;
    const MediaTime start = mediaTime(std::max(from, 0.0));
    const MediaTime end = std::min(mediaTime(to), facts.length);
    requireLongEnough(secondsOf(start), secondsOf(end));
    co_return timelineOf(clip.file, facts, start, end);
}

struct JoinedClip {
    EditSource source;
    bool repeatsFrame;
};

QCoro::Task<Timeline> joined(QList<JoinedClip> clips)
{
    ClipTrack track;
    std::optional<QSize> size; // of the first clip, even if nothing of it plays
    for (const JoinedClip &clip : std::as_const(clips)) {
        const MediaFacts facts = co_await clip.source.facts;
        if (!facts.hasPictures)
            throw PeloraError(QStringLiteral("“%1” has no picture to join.").arg(clip.source.name));
        size = size.value_or(facts.size);
        track.countRate(facts);
        const MediaTime from = clip.repeatsFrame ? ClipTrack::afterRepeatedFrame(facts) : MediaTime();
        if (from < facts.length)
            track.add(clip.source.file, facts, from, facts.length);
    }
    if (track.isEmpty())
        throw PeloraError(QStringLiteral("Cannot join these clips."));
    Timeline timeline = track.timeline();
    timeline.size = *size;
    co_return timeline;
}

QCoro::Task<Timeline> withSound(EditSource clip, EditSource sound, bool keepOwnSound)
{
    const MediaFacts pictures = co_await clip.facts;
    if (!pictures.hasPictures)
        throw PeloraError(QStringLiteral("“%1” has no picture.").arg(clip.name));
    const MediaFacts laid = co_await sound.facts;
    if (!laid.hasSound)
        throw PeloraError(QStringLiteral("“%1” has no sound.").arg(sound.name));

    Timeline timeline = timelineOf(clip.file, pictures);
    timeline.sounds = {{.file = sound.file, .to = std::min(laid.length, pictures.length)}};
    if (keepOwnSound && pictures.hasSound)
        timeline.sounds.append({.file = clip.file, .to = pictures.length, .volume = ownSoundUnderneath});
    co_return timeline;
}

} // namespace

QCoro::Task<QUuid> ClipEdits::trimClip(QUuid id, double from, double to)
{
    const Asset &clip = requireClip(m_local.requireReady(), id, QStringLiteral("Choose a clip to trim."));
    requireLongEnough(from, to);
    QCoro::Task<QUuid> saving = m_local.saveLocalClip(trimmed(m_local.source(clip), from, to),
        LocalItem::after(clip, QStringLiteral("-trimmed"), {{id, RelationshipType::trimmedFrom}}, QStringLiteral("clip.trim")));
    co_return co_await saving;
}

QCoro::Task<QUuid> ClipEdits::joinClips(QList<QUuid> ids, bool smoothJoins)
{
    const Tables &tables = m_local.requireReady();
    const auto isClip = [&](const QUuid &id) { return isLive(tables.assets.record(id), MediaType::video); };
    if (ids.size() < 2 || !std::ranges::all_of(ids, isClip))
        throw PeloraError(QStringLiteral("Choose two or more clips to join."));

    QList<JoinedClip> clips;
    LocalItem item =
        LocalItem::after(*tables.assets.record(ids.first()), QStringLiteral("-joined"), {}, QStringLiteral("clip.join"));
    const Asset *before = nullptr;
    for (const QUuid &id : std::as_const(ids)) {
        const Asset *clip = tables.assets.record(id);
        clips.append({m_local.source(*clip), smoothJoins && before && continued(tables, *clip) == before});
        item.parents.append({id, RelationshipType::joinedFrom});
        before = clip;
    }
    QCoro::Task<QUuid> saving = m_local.saveLocalClip(joined(clips), item);
    co_return co_await saving;
}

QCoro::Task<QUuid> ClipEdits::addSound(QUuid soundID, QUuid clipID, bool keepOwnSound)
{
    const Tables &tables = m_local.requireReady();
    const Asset &clip = requireClip(tables, clipID, QStringLiteral("Choose a clip to add sound to."));
    const Asset *sound = tables.assets.record(soundID);
    if (!isLive(sound, MediaType::audio) && !isLive(sound, MediaType::video))
        throw PeloraError(QStringLiteral("Choose a sound from your library."));

    const LocalItem item = LocalItem::after(clip, QStringLiteral("-with-sound"),
        {{clipID, RelationshipType::editedFrom}, {soundID, RelationshipType::soundFrom}}, QStringLiteral("clip.sound"));
    QCoro::Task<QUuid> saving =
        m_local.saveLocalClip(withSound(m_local.source(clip), m_local.source(*sound), keepOwnSound), item);
    co_return co_await saving;
}

QCoro::Task<QUuid> ClipEdits::extractFrame(QUuid clipID, bool last)
{
    const Asset &clip = requireClip(m_local.requireReady(), clipID, QStringLiteral("Choose a video."));
    const QString suffix = last ? QStringLiteral("-last-frame") : QStringLiteral("-first-frame");
    QCoro::Task<QUuid> saving =
        m_local.saveFrame(clip, last, LocalItem::after(clip, suffix, {{clipID, RelationshipType::frameOf}}));
    co_return co_await saving;
}
