#include "sequences/sequence_sounds_view_model.h"

#include "store/saved_sequences.h"
#include "store/sound_lookups.h"

#include <algorithm>

SequenceSoundsViewModel::SequenceSoundsViewModel(const Shell &shell, LocalMedia &local, OpenSequence &open)
    : m_shell(shell)
    , m_local(local)
    , m_open(open)
{
    connect(&open, &OpenSequence::opened, this, [this] { m_held.reset(); });
    connect(&open, &OpenSequence::changed, this, &SequenceSoundsViewModel::read);
    connect(&open, &OpenSequence::selectionChanged, this, &SequenceSoundsViewModel::read);
    connect(&open, &OpenSequence::renderChanged, this, &SequenceSoundsViewModel::read);
}

void SequenceSoundsViewModel::read()
{
    QList<SequenceBedRow> rows;
    for (const SequenceSound &bed : m_open.sounds()) {
        const Asset &sound = *m_shell.store.tables().assets.record(bed.assetID);
        if (sound.duration.value_or(0) <= 0 && !m_measured.contains(sound.id)) {
            m_measured.insert(sound.id, 0);
            measure(sound.id);
        }
        rows.append(rowOf(bed));
    }
    m_rows.set(rows);
    Q_EMIT changed();
}

QCoro::Task<> SequenceSoundsViewModel::measure(QUuid assetID)
{
    QCoro::Task<double> measuring = m_local.mediaLength(assetID);
    const double length = co_await m_whileAlive(std::move(measuring));
    m_measured.insert(assetID, length);
    read();
}

SequenceBedRow SequenceSoundsViewModel::rowOf(const SequenceSound &bed) const
{
    const Tables &tables = m_shell.store.tables();
    const Asset &sound = *tables.assets.record(bed.assetID);
    const double recorded = sound.duration.value_or(0);
    const double length = recorded > 0 ? recorded : m_measured.value(sound.id);
    const double played = std::max(0., std::min(bed.end.value_or(length), length) - bed.start);
    const bool isHeld = m_held && m_held->id == bed.id;
    const double at = isHeld ? m_held->at.value_or(bed.at) : bed.at;
    return {.id = bed.id,
        .name = listedName(tables, sound),
        .symbol = isMusic(tables, sound) ? u"music.note"_s : u"waveform"_s,
        .startShare = at / m_open.total(),
        .lengthShare = played / m_open.total(),
        .start = playedClock(at),
        .volume = isHeld ? m_held->volume.value_or(bed.volume) : bed.volume,
        .selected = bed.id == m_open.selectedSound()};
}

QList<double> SequenceSoundsViewModel::cuts() const
{
    QList<double> shares;
    for (const double cut : m_open.cuts())
        shares.append(cut / m_open.total());
    return shares;
}

QCoro::Task<> SequenceSoundsViewModel::addSounds(QUuid id, QList<QUuid> soundIDs)
{
    const std::weak_ptr<Library> opened = m_shell.store.library();
    QHash<QUuid, double> lengths;
    // More sounds may have come while the last one was measured.
    const auto unmeasured = [&]() -> std::optional<QUuid> {
        QList<QUuid> all = soundIDs;
        if (const ClipSequence *sequence = m_shell.store.tables().sequences.record(id)) {
            for (const SequenceSound &bed : sequence->sounds())
                all.append(bed.assetID);
        }
        const auto next = std::ranges::find_if(all, [&](const QUuid &soundID) { return !lengths.contains(soundID); });
        return next == all.end() ? std::nullopt : std::optional(*next);
    };
    while (const std::optional<QUuid> next = unmeasured()) {
        QCoro::Task<double> measuring = m_local.mediaLength(*next);
        const double length = co_await m_whileAlive(std::move(measuring));
        lengths.insert(*next, length);
    }
    if (opened.lock() != m_shell.store.library()) // a backup of the workspace has the same sequence
        co_return;
    if (m_shell.store.tables().sequences.record(id)) // the Trash may have been emptied meanwhile
        m_shell.savedSequences.addSounds(id, soundIDs, [&](const Asset &sound) { return lengths.value(sound.id); });
}

const SequenceSound *SequenceSoundsViewModel::bed(const QUuid &id) const
{
    const auto bed = std::ranges::find(m_open.sounds(), id, &SequenceSound::id);
    return bed == m_open.sounds().end() ? nullptr : &*bed;
}

void SequenceSoundsViewModel::hold(const Held &held)
{
    m_held = held;
    read();
}

void SequenceSoundsViewModel::moveTo(const QUuid &id, double seconds)
{
    m_open.selectSound(id);
    hold({.id = id, .at = std::max(std::min(seconds, latest()), 0.)});
}

// A sound that lies behind the end, since clips have gone, is drawn at the end, and moves from there.
void SequenceSoundsViewModel::drag(const QUuid &id, double share)
{
    if (const SequenceSound *moved = bed(id))
        moveTo(id, std::min(moved->at, latest()) + m_open.total() * share);
}

void SequenceSoundsViewModel::nudge(const QUuid &id, double seconds)
{
    const SequenceSound *moved = bed(id);
    if (!moved)
        return;
    const double at = m_held && m_held->id == id ? m_held->at.value_or(moved->at) : moved->at;
    moveTo(id, std::min(at, latest()) + seconds);
}

void SequenceSoundsViewModel::setVolume(const QUuid &id, double volume)
{
    hold({.id = id, .volume = volume});
}

void SequenceSoundsViewModel::drop()
{
    const std::optional<Held> held = std::exchange(m_held, std::nullopt);
    if (!held)
        return;
    const QString step = held->at ? u"Move Sound"_s : u"Sound Volume"_s;
    m_open.change(step, [&](SequenceDraft &draft) {
        draft.gesture = true;
        for (SequenceSound &sound : draft.sounds) {
            if (sound.id != held->id)
                continue;
            sound.at = held->at.value_or(sound.at);
            sound.volume = held->volume.value_or(sound.volume);
        }
    });
    read(); // also when it couldn't be saved
}

void SequenceSoundsViewModel::letGo()
{
    if (std::exchange(m_held, std::nullopt))
        read();
}

void SequenceSoundsViewModel::remove(const QUuid &id)
{
    m_open.change(u"Remove Sound"_s,
        [&](SequenceDraft &draft) { draft.sounds.removeIf([&](const SequenceSound &sound) { return sound.id == id; }); });
}
