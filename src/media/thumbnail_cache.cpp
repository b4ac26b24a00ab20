/*
 * Keeps drawn pictures in a list ordered by last use, with an index from each file to its list
 * entries. Lookups move what they find to the front, and insertions drop entries from the back
 * until the bytes fit. One mutex guards it all, but decoding runs without it, so a counter of
 * forgotten files tells afterwards whether a result may still be stored.
 */
#include "media/thumbnail_cache.h"

#include "media/transparency.h"

ThumbnailCache &ThumbnailCache::shared()
{
    static ThumbnailCache cache;
    return cache;
}

template<class Condition>
QImage ThumbnailCache::find(const QString &file, Condition condition)
{
    const std::scoped_lock lock(m_mutex);
    const QList<Entries::iterator> entries = m_byFile.value(file);
    const auto entry = std::find_if(entries.begin(), entries.end(), [&](const auto &each) { return condition(each->place); });
    if (entry == entries.end())
        return {};
    // Splicing only relinks the node, so the iterators held in m_byFile stay valid.
    m_entries.splice(m_entries.begin(), m_entries, *entry);
    return m_entries.front().image;
}

QImage ThumbnailCache::cached(const QString &file, const PicturePlace &place)
{
    return find(file, [&](const PicturePlace &other) { return other == place; });
}

QImage ThumbnailCache::closest(const QString &file, const PicturePlace &place)
{
    return find(file, [&](const PicturePlace &other) { return other.fill == place.fill; });
}

QImage ThumbnailCache::image(const QString &file, const PicturePlace &place, const std::stop_token &stop)
{
    if (const QImage known = cached(file, place); !known.isNull())
        return known;
    std::unique_lock lock(m_mutex);
    // Read before the file is, so that a forget() during the drawing shows up as a difference.
    // Forgetting another file counts too, which merely costs a second drawing later.
    const quint64 changes = m_changes;
    lock.unlock();

    const QImage image = drawFor(place, file, stop);
    lock.lock();
    if (changes == m_changes)
        insert({file, place, image});
    return image;
}

void ThumbnailCache::insert(Entry entry)
{
    constexpr qint64 mostBytes = 36 << 20; // what is in sight stays with its views, whatever has room here
    if (entry.image.isNull() || entry.image.sizeInBytes() > mostBytes)
        return; // an enlarged picture that would leave no room for another
    QList<Entries::iterator> &entries = m_byFile[entry.file];
    if (std::any_of(entries.begin(), entries.end(), [&](const auto &each) { return each->place == entry.place; }))
        return; // another thread was faster
    m_bytes += entry.image.sizeInBytes();
    m_entries.push_front(std::move(entry));
    entries.prepend(m_entries.begin());
    // The new entry is in front and fits by itself, so it survives. With 30 MiB held and 10 MiB
    // added, entries go from the back until at most 36 MiB are left.
    dropBeyond(mostBytes);
}

void ThumbnailCache::dropBeyond(qint64 bytes)
{
    while (m_bytes > bytes)
        remove(std::prev(m_entries.end()));
}

void ThumbnailCache::shrink(qint64 bytes)
{
    const std::scoped_lock lock(m_mutex);
    dropBeyond(bytes);
}

void ThumbnailCache::remove(Entries::iterator entry)
{
    // The list node goes last, because its file and image size are still needed for the index and
    // the byte count.
    const auto entries = m_byFile.find(entry->file);
    entries->removeOne(entry);
    if (entries->isEmpty())
        m_byFile.erase(entries);
    m_bytes -= entry->image.sizeInBytes();
    m_entries.erase(entry);
}

bool ThumbnailCache::isSeeThrough(const QString &file)
{
    constexpr qsizetype mostAnswers = 2000;
    std::unique_lock lock(m_mutex);
    if (const auto known = m_seeThrough.constFind(file); known != m_seeThrough.cend())
        return *known;
    const quint64 changes = m_changes;
    lock.unlock();

    const bool seeThrough = Transparency::found(file);
    lock.lock();
    if (changes != m_changes)
        return seeThrough;
    if (m_seeThrough.size() >= mostAnswers)
        m_seeThrough.clear();
    m_seeThrough.insert(file, seeThrough);
    return seeThrough;
}

void ThumbnailCache::forget(const QString &file)
{
    const std::scoped_lock lock(m_mutex);
    ++m_changes;
    m_seeThrough.remove(file);
    // A copy, as remove() takes entries out of the indexed list and finally erases that list.
    const QList<Entries::iterator> entries = m_byFile.value(file);
    for (const Entries::iterator entry : entries)
        remove(entry);
}
