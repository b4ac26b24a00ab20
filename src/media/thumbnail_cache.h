#pragma once

#include <QHash>
#include <QImage>

#include <atomic>
#include <list>
#include <mutex>

// The decoded pictures that views show again and again, and which picture files can be seen through. Every operation may run
// on any thread; those that decode belong on workers.
class ThumbnailCache {
public:
    static ThumbnailCache &shared();

    // Pictures are kept at the size they are drawn at, or a little above: `side` is the longer one, in pixels.
    QImage cached(const QString &file, int side); // null when it isn't there
    QImage image(const QString &file, int side);  // decoded if need be; null when the file can't be read

    bool isSeeThrough(const QString &file);

    // After the file was written anew.
    void forget(const QString &file);

private:
    using Key = std::pair<QString, int>;
    struct Entry {
        Key key;
        QImage image;
    };

    void insert(const Key &key, const QImage &image);
    void remove(std::list<Entry>::iterator entry);

    std::mutex m_mutex;
    std::list<Entry> m_entries; // last used first
    QHash<Key, std::list<Entry>::iterator> m_places;
    qint64 m_bytes = 0;
    QHash<QString, bool> m_seeThrough;
    std::atomic<quint64> m_changes{0}; // forgotten files; a picture read before such a change may be the old one
};
