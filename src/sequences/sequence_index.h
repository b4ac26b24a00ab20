#pragma once

#include "store/library_store.h"
#include "store/place.h"

// Finds sequences by place and text. What that takes is read once for each sequence, so that a keystroke of search reads none.
class SequenceIndex {
public:
    explicit SequenceIndex(const LibraryStore &store)
        : m_store(store)
    {
    }

    QList<QUuid> find(const Place &place, const QString &search); // the last changed first
    void follow(const Changes &changes);
    void clear() { m_entries.clear(); } // for another workspace

private:
    struct Entry {
        QByteArray text;                   // folded
        std::optional<QList<QUuid>> clips; // none until somebody looks for favorites
    };
    Entry &entry(const ClipSequence &sequence);
    bool hasFavorite(const ClipSequence &sequence);

    const LibraryStore &m_store;
    QHash<QUuid, Entry> m_entries;
};
