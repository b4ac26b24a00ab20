#include "media/thumbnail_cache.h"

#include "base/error.h"
#include "media/picture.h"
#include "media/transparency.h"

#include <bit>

namespace {

constexpr qint64 mostBytes = 100 << 20;
constexpr qsizetype mostAnswers = 2000;
constexpr unsigned smallestSide = 64;
constexpr unsigned largestSide = 1 << 14;

// Nearby sizes share one picture.
int sizeClass(int side)
{
    return int(std::bit_ceil(std::clamp(unsigned(side), smallestSide, largestSide)));
}

} // namespace

ThumbnailCache &ThumbnailCache::shared()
{
    static ThumbnailCache cache;
    return cache;
}

QImage ThumbnailCache::cached(const QString &file, int side)
{
    const std::scoped_lock lock(m_mutex);
    for (int size = sizeClass(side); size <= int(largestSide); size *= 2) {
        const auto found = m_places.constFind({file, size});
        if (found == m_places.cend())
            continue;
        m_entries.splice(m_entries.begin(), m_entries, *found);
        return m_entries.front().image;
    }
    return {};
}

QImage ThumbnailCache::image(const QString &file, int side)
{
    if (const QImage known = cached(file, side); !known.isNull())
        return known;
    const quint64 changes = m_changes;
    QImage image;
    try {
        image = readPicture(file, sizeClass(side));
    } catch (const PeloraError &) {
        return {};
    }
    // The form that goes to the screen as it is.
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    const std::scoped_lock lock(m_mutex);
    if (changes == m_changes)
        insert({file, sizeClass(side)}, image);
    return image;
}

void ThumbnailCache::insert(const Key &key, const QImage &image)
{
    if (image.isNull() || image.sizeInBytes() > mostBytes || m_places.contains(key))
        return;
    m_entries.push_front({key, image});
    m_places.insert(key, m_entries.begin());
    m_bytes += image.sizeInBytes();
    while (m_bytes > mostBytes)
        remove(std::prev(m_entries.end()));
}

void ThumbnailCache::remove(std::list<Entry>::iterator entry)
{
    m_bytes -= entry->image.sizeInBytes();
    m_places.remove(entry->key);
    m_entries.erase(entry);
}

bool ThumbnailCache::isSeeThrough(const QString &file)
{
    {
        const std::scoped_lock lock(m_mutex);
        if (const auto known = m_seeThrough.constFind(file); known != m_seeThrough.cend())
            return *known;
    }
    const quint64 changes = m_changes;
    const bool seeThrough = Transparency::found(file);
    const std::scoped_lock lock(m_mutex);
    if (m_seeThrough.size() >= mostAnswers)
        m_seeThrough.clear();
    if (changes == m_changes)
        m_seeThrough.insert(file, seeThrough);
    return seeThrough;
}

void ThumbnailCache::forget(const QString &file)
{
    const std::scoped_lock lock(m_mutex);
    ++m_changes;
    m_seeThrough.remove(file);
    for (unsigned size = smallestSide; size <= largestSide; size *= 2) {
        if (const auto found = m_places.constFind({file, int(size)}); found != m_places.cend())
            remove(*found);
    }
}
