/*
 * Trims a sound or joins several into a new one. Both edits first check the records and gather the
 * sources, then give LocalMedia a task that yields the pieces, together with the item that is to
 * be saved. That task is a coroutine because the facts of the sources may still be on their way.
 */
#include "audio/sound_edits.h"

#include "base/task.h"
#include "store/clip_lookups.h"

static MediaTime fade(double seconds, bool smooth)
{
    // A chosen fade wins: 0.5 stays 0.5. Without one, smoothing gives 0.01 s, and otherwise there
    // is no fade.
    return mediaTime(seconds > 0 ? seconds : smooth ? 0.01 : 0);
}

// Checks the choice again, now against the real length. With 10 s measured and 10.05 s recorded,
// an end at 12 s counts as 10.05 s. The check changes nothing in the piece, which goes on as
// chosen.
static QCoro::Task<QList<SoundPiece>> trimmed(EditSource source, double recordedLength, SoundPiece piece)
{
    const MediaFacts facts = co_await source.facts;
    // People choose within the recorded length, which may count an encoder's padding.
    requireLongEnough(secondsOf(piece.from), std::min(secondsOf(piece.to), std::max(secondsOf(facts.length), recordedLength)));
    co_return QList<SoundPiece>{piece};
}

static QCoro::Task<QList<SoundPiece>> joined(QList<EditSource> sources, SoundJoinGap between, bool smooth)
{
    QList<SoundPiece> pieces;
    QList<double> lengths;
    for (const EditSource &source : std::as_const(sources)) {
        MediaFacts facts;
        try {
            facts = co_await source.facts;
        } catch (const PeloraError &) {
            // Told below, with the file's name.
        }
        if (!facts.hasSound)
            throw PeloraError(u"“%1” has no sound to join."_s.arg(source.name));
        pieces.append({.file = source.file, .to = facts.length});
        lengths.append(secondsOf(facts.length));
    }

    const QList<double> overlaps = joinOverlaps(lengths, crossfade(between));
    for (qsizetype i = 0; i < pieces.size(); ++i) {
        // Where the piece before ends at 10 s, an overlap of 2 s starts this one at 8 s, and a
        // silence of 1 s without overlap at 11 s.
        if (i > 0)
            pieces[i].at = pieces[i - 1].end() + mediaTime(silence(between)) - mediaTime(overlaps[i - 1]);
        // The overlap i - 1 lies before this piece and i after it, so both neighbours fade over
        // the same stretch. At the outer ends value() finds no entry and gives 0, which leaves
        // only the smoothing.
        pieces[i].fadeIn = fade(overlaps.value(i - 1), smooth);
        pieces[i].fadeOut = fade(overlaps.value(i), smooth);
    }
    co_return pieces;
}

QCoro::Task<QUuid> SoundEdits::trimSound(QUuid id, double from, double to, double fadeIn, double fadeOut, bool smoothCuts)
{
    const Asset *sound = m_local.requireReady().assets.record(id);
    if (!isLive(sound, MediaType::audio))
        throw PeloraError(u"Choose a sound to trim."_s);
    // Refuses a hopeless choice before any file is waited for; trimmed() checks again once the
    // length is known.
    requireLongEnough(from, to);

    const EditSource source = m_local.source(*sound);
    const SoundPiece piece{.file = source.file,
        .from = mediaTime(std::max(from, 0.0)),
        .to = mediaTime(to),
        .fadeIn = fade(fadeIn, smoothCuts),
        .fadeOut = fade(fadeOut, smoothCuts)};
    QCoro::Task<QUuid> saving = m_local.saveLocalSound(trimmed(source, sound->duration.value_or(0), piece),
        LocalItem::after(*sound, u"-trimmed"_s, {{id, RelationshipType::trimmedFrom}}, u"sound.trim"_s));
    co_return co_await saving;
}

QCoro::Task<QUuid> SoundEdits::joinSounds(QList<QUuid> ids, SoundJoinGap between, bool smoothJoins)
{
    const Tables &tables = m_local.requireReady();
    const auto isSound = [&](const QUuid &id) { return isLive(tables.assets.record(id), MediaType::audio); };
    if (ids.size() < 2 || !std::ranges::all_of(ids, isSound))
        throw PeloraError(u"Choose two or more sounds to join."_s);

    QList<EditSource> sources;
    LocalItem item = LocalItem::after(*tables.assets.record(ids.first()), u"-joined"_s, {}, u"sound.join"_s);
    for (const QUuid &id : std::as_const(ids)) {
        sources.append(m_local.source(*tables.assets.record(id)));
        // The parents keep the order of the join. An id given twice is played twice and is listed
        // twice.
        item.parents.append({id, RelationshipType::joinedFrom});
    }
    QCoro::Task<QUuid> saving = m_local.saveLocalSound(joined(sources, between, smoothJoins), item);
    co_return co_await saving;
}
