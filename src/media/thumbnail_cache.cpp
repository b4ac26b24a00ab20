#include "media/thumbnail_cache.h"

#include "base/error.h"
#include "media/picture.h"
#include "media/transparency.h"

ThumbnailCache &ThumbnailCache::shared()
{
    static ThumbnailCache cache;
    return cache;
}

QImage ThumbnailCache::cached(const QString &file, int side)
{
    const std::scoped_lock lock(m_mutex);
    const auto place = m_places.constFind(file);
    if (place == m_places.cend() || (*place)->side < side)
        return {};
    m_entries.splice(m_entries.begin(), m_entries, *place);
    return m_entries.front().image;
}

QImage ThumbnailCache::image(const QString &file, int side)
{
    if (const QImage known = cached(file, side); !known.isNull())
        return known;
    std::unique_lock lock(m_mutex);
    const quint64 changes = m_changes;
    lock.unlock();

    // A little larger, for a window or a grid that grows.
    constexpr int step = 64;
    const int roundedSide = (side + step - 1) / step * step;
    QImage image;
    try {
        image = readPicture(file, roundedSide);
    } catch (const PeloraError &) {
        return {};
    }
    // The form that goes to the screen as it is.
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    lock.lock();
    if (changes == m_changes)
        insert({file, roundedSide, image});
    return image;
}

void ThumbnailCache::insert(Entry entry)
{
    constexpr qint64 mostBytes = 100 << 20;
    if (entry.image.isNull() || entry.image.sizeInBytes() > mostBytes)
        return;
    remove(entry.file);
    m_bytes += entry.image.sizeInBytes();
    m_entries.push_front(std::move(entry));
    m_places.insert(m_entries.front().file, m_entries.begin());
    while (m_bytes > mostBytes)
        remove(m_entries.back().file);
}

void ThumbnailCache::remove(const QString &file)
{
    const auto place = m_places.constFind(file);
    if (place == m_places.cend())
        return;
    const Entries::iterator entry = *place;
    m_places.erase(place);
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
    remove(file);
}
