#pragma once

#include <QHash>
#include <QImage>

#include <list>
#include <mutex>

// The decoded pictures that views show again and again, and which picture files can be seen through. Every operation may run
// on any thread; those that decode belong on workers.
class ThumbnailCache {
public:
    static ThumbnailCache &shared();

    // Pictures are kept about as large as they are drawn: `side` is the longer one, in pixels.
    QImage cached(const QString &file, int side); // null when it isn't there
    QImage image(const QString &file, int side);  // decoded if need be; null when the file can't be read

    bool isSeeThrough(const QString &file);

    // After the file was written anew.
    void forget(const QString &file);

private:
    struct Entry {
        QString file;
        int side;
        QImage image;
    };
    using Entries = std::list<Entry>;

    void insert(Entry entry);
    void remove(const QString &file);

    std::mutex m_mutex;
    Entries m_entries; // last used first
    QHash<QString, Entries::iterator> m_places;
    qint64 m_bytes = 0;
    QHash<QString, bool> m_seeThrough;
    quint64 m_changes = 0; // files forgotten so far; a picture read before such a change may be the old one
};
