#include "sequences/sequence_index.h"

#include "base/text.h"
#include "model/sequence.h"
#include "store/place_lookups.h"

#include <algorithm>

SequenceIndex::Entry &SequenceIndex::entry(const ClipSequence &sequence)
{
    const auto known = m_entries.find(sequence.id);
    if (known != m_entries.end())
        return *known;
    const QString text = sequence.title + u' ' + placeName(m_store.tables(), sequence.projectID);
    return *m_entries.insert(sequence.id, {folded(text).toUtf8(), {}});
}

bool SequenceIndex::hasFavorite(const ClipSequence &sequence)
{
    Entry &known = entry(sequence);
    if (!known.clips) {
        known.clips.emplace();
        for (const SequenceClip &clip : sequence.clips())
            known.clips->append(clip.assetID);
    }
    return std::ranges::any_of(*known.clips, [this](const QUuid &id) {
        const Asset *clip = m_store.tables().assets.record(id);
        return isLive(clip, MediaType::video) && clip->favorite;
    });
}

QList<QUuid> SequenceIndex::find(const Place &place, const QString &search)
{
    const QByteArray wanted = folded(search).toUtf8();
    QList<QUuid> found;
    for (const ClipSequence *sequence : m_store.tables().sequences.rows()) {
        if (isListed(place, *sequence, sequence->updatedAt) && entry(*sequence).text.contains(wanted)
            && (place != Place::favorites || hasFavorite(*sequence)))
            found.append(sequence->id);
    }
    return found;
}

void SequenceIndex::follow(const Changes &changes)
{
    if (changes.tables() & LibraryTable::projects)
        m_entries.clear();
    for (const RowChange &change : changes.rows) {
        if (const auto *sequence = change.as<ClipSequence>())
            m_entries.remove(sequence->id);
    }
}
