#pragma once

#include "media/picture_place.h"

#include <QHash>

#include <list>
#include <mutex>

// Pictures as views show them again and again, and which picture files can be seen through. Every operation may run on any
// thread; those that decode belong on workers.
class ThumbnailCache {
public:
    static ThumbnailCache &shared();

    QImage cached(const QString &file, const PicturePlace &place); // null when it isn't there
    // The file's picture as it was drawn for a place of another size; null when there is none.
    QImage closest(const QString &file, const PicturePlace &place);
    // The picture from the cache, or else from drawFor().
    QImage image(const QString &file, const PicturePlace &place, const std::stop_token &stop = {});

    bool isSeeThrough(const QString &file);

    // Drops what is known of a file that was written anew.
    void forget(const QString &file);
    // Keeps what was used last, as far as it takes no more memory than this.
    void shrink(qint64 bytes);

private:
    struct Entry {
        QString file;
        PicturePlace place;
        QImage image;
    };
    using Entries = std::list<Entry>;

    template<class Condition>
    QImage find(const QString &file, Condition condition);
    void insert(Entry entry);
    void dropBeyond(qint64 bytes);
    void remove(Entries::iterator entry);

    std::mutex m_mutex;
    Entries m_entries; // last used first
    QHash<QString, QList<Entries::iterator>> m_byFile;
    qint64 m_bytes = 0;
    QHash<QString, bool> m_seeThrough;
    quint64 m_changes = 0; // files forgotten so far; a picture read before such a change may be the old one
};
