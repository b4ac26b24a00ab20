#include "video/clip_edits.h"

#include "base/task.h"
#include "media/engine.h"
#include "store/clip_lookups.h"
#include "video/clip_track.h"

namespace {

constexpr float ownSoundUnderneath = 0.35F;

const Asset &requireClip(const Tables &tables, const QUuid &id, QStringView refusal)
{
    const Asset *clip = tables.assets.record(id);
    if (!isLive(clip, MediaType::video))
        throw PeloraError(refusal.toString());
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
            throw PeloraError(u"“%1” has no picture to join."_s.arg(clip.source.name));
        size = size.value_or(facts.size);
        track.countRate(facts);
        const MediaTime from = clip.repeatsFrame ? ClipTrack::afterRepeatedFrame(facts) : MediaTime();
        if (from < facts.length)
            track.add(clip.source.file, facts, from, facts.length);
    }
    if (track.isEmpty())
        throw PeloraError(u"Cannot join these clips."_s);
    Timeline timeline = track.timeline();
    timeline.size = *size;
    co_return timeline;
}

QCoro::Task<Timeline> withSound(EditSource clip, EditSource sound, bool keepOwnSound)
{
    const MediaFacts pictures = co_await clip.facts;
    if (!pictures.hasPictures)
        throw PeloraError(u"“%1” has no picture."_s.arg(clip.name));
    const MediaFacts laid = co_await sound.facts;
    if (!laid.hasSound)
        throw PeloraError(u"“%1” has no sound."_s.arg(sound.name));

    Timeline timeline = timelineOf(clip.file, pictures);
    timeline.sounds = {{.file = sound.file, .to = std::min(laid.length, pictures.length)}};
    if (keepOwnSound && pictures.hasSound)
        timeline.sounds.append({.file = clip.file, .to = pictures.length, .volume = ownSoundUnderneath});
    co_return timeline;
}

} // namespace

QCoro::Task<QUuid> ClipEdits::trimClip(QUuid id, double from, double to)
{
    const Asset &clip = requireClip(m_local.requireReady(), id, u"Choose a clip to trim."_s);
    requireLongEnough(from, to);
    QCoro::Task<QUuid> saving = m_local.saveLocalClip(trimmed(m_local.source(clip), from, to),
        LocalItem::after(clip, u"-trimmed"_s, {{id, RelationshipType::trimmedFrom}}, u"clip.trim"_s));
    co_return co_await saving;
}

QCoro::Task<QUuid> ClipEdits::joinClips(QList<QUuid> ids, bool smoothJoins)
{
    const Tables &tables = m_local.requireReady();
    const auto isClip = [&](const QUuid &id) { return isLive(tables.assets.record(id), MediaType::video); };
    if (ids.size() < 2 || !std::ranges::all_of(ids, isClip))
        throw PeloraError(u"Choose two or more clips to join."_s);

    QList<JoinedClip> clips;
    LocalItem item = LocalItem::after(*tables.assets.record(ids.first()), u"-joined"_s, {}, u"clip.join"_s);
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
    const Asset &clip = requireClip(tables, clipID, u"Choose a clip to add sound to."_s);
    const Asset *sound = tables.assets.record(soundID);
    if (!isLive(sound, MediaType::audio) && !isLive(sound, MediaType::video))
        throw PeloraError(u"Choose a sound from your library."_s);

    const LocalItem item = LocalItem::after(clip, u"-with-sound"_s,
        {{clipID, RelationshipType::editedFrom}, {soundID, RelationshipType::soundFrom}}, u"clip.sound"_s);
    QCoro::Task<QUuid> saving =
        m_local.saveLocalClip(withSound(m_local.source(clip), m_local.source(*sound), keepOwnSound), item);
    co_return co_await saving;
}

QCoro::Task<QUuid> ClipEdits::extractFrame(QUuid clipID, ClipFrame frame)
{
    const Asset &clip = requireClip(m_local.requireReady(), clipID, u"Choose a video."_s);
    const auto capture = [frame, file = m_local.fileOf(clip)](const QString &output, const std::stop_token &stop) {
        return Engine::captureFrame(file, frame, output, stop);
    };
    const QString suffix = frame == ClipFrame::last ? u"-last-frame"_s : u"-first-frame"_s;
    QCoro::Task<QUuid> saving =
        m_local.save(u"png"_s, capture, LocalItem::after(clip, suffix, {{clipID, RelationshipType::frameOf}}));
    co_return co_await saving;
}
