#pragma once

#include "store/library_store.h"
#include "store/place.h"

// Finds contact sheets by place and text. What decides that is worked out once for each sheet, so that a keystroke of search, or
// one of many jobs that go on, asks few records.
class SheetIndex {
public:
    explicit SheetIndex(const LibraryStore &store)
        : m_store(store)
    {
    }

    // Newest first. Outside the Trash it leaves out those of which the Trash has left too little to compare.
    QList<QUuid> find(const Place &place, const QString &search);

    QSet<QUuid> follow(const Changes &changes); // returns the sheets that may look different now
    void clear() { m_entries.clear(); }         // for another workspace

private:
    struct Entry {
        bool hidden;
        bool favorite;   // it shows one
        QByteArray text; // folded
    };
    const Entry &entry(const ContactSheet &sheet);

    const LibraryStore &m_store;
    QHash<QUuid, Entry> m_entries;
};
