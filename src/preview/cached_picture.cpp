#include "preview/cached_picture.h"

#include "media/file_news.h"
#include "media/thumbnail_cache.h"

#include <QQuickWindow>
#include <QSGImageNode>

CachedPicture::CachedPicture(QQuickItem *parent)
    : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(this, &CachedPicture::lookChanged, this, [this] { polish(); });
    connect(&FileNews::shared(), &FileNews::renewed, this, [this](const QString &file) {
        if (file != m_url.toLocalFile())
            return;
        m_picturePlace.size = {}; // what is drawn stays until the new picture is there
        begin();
    });
    connect(&FileNews::shared(), &FileNews::diskBack, this, [this] {
        if (m_missing)
            begin();
    });
}

void CachedPicture::setUrl(const QUrl &url)
{
    if (url == m_url)
        return;
    m_url = url;
    show({}, {});
    begin();
    Q_EMIT urlChanged();
}

void CachedPicture::begin()
{
    m_request.reset();
    m_file.reset();
    m_pause.stop();
    m_failures = 0;
    setMissing(m_url.isEmpty());
    polish();
}

void CachedPicture::setMissing(bool missing)
{
    if (std::exchange(m_missing, missing) != missing)
        Q_EMIT missingChanged();
}

void CachedPicture::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() == before.size())
        return;
    polish();
    update();
}

void CachedPicture::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemDevicePixelRatioHasChanged)
        polish();
    else if (change == ItemVisibleHasChanged)
        begin(); // out of sight nothing follows, and what it waited for is let go
}

PicturePlace CachedPicture::place() const
{
    constexpr qreal mostPixels = PictureFile::mostPixels; // an enlarged picture is stretched from there on
    const qreal scale = window()->effectiveDevicePixelRatio();
    const QSizeF pixels = size() * scale;
    const qreal share = std::min(1., std::sqrt(mostPixels / std::max(1., pixels.width() * pixels.height())));
    return {PicturePlace::Fill(m_fill), (pixels * share).toSize(), scale, m_topRadius, m_bottomRadius};
}

// All changes of a frame are known here, and what is found now belongs to that frame.
void CachedPicture::updatePolish()
{
    if (m_missing || !isVisible() || !window())
        return;
    const PicturePlace wanted = place();
    if (wanted.size.isEmpty() || (!m_picture.isNull() && wanted == m_picturePlace))
        return;
    const QString file = m_url.toLocalFile();
    ThumbnailCache &cache = ThumbnailCache::shared();
    if (const QImage picture = cache.cached(file, wanted); !picture.isNull()) {
        m_request.reset();
        m_pause.stop();
        return show(picture, wanted);
    }
    if (m_passing || (wanted == m_wanted && (m_request || m_pause.isActive())))
        return;
    // The decoder that is at work for another size serves this one too.
    if (m_request && wanted.fill == PicturePlace::Fitted && m_wanted.fill == wanted.fill)
        return;
    if (m_picture.isNull() || m_picturePlace.fill != wanted.fill)
        show(cache.closest(file, wanted), {.fill = wanted.fill});
    if (m_picture.isNull())
        return load(wanted);
    // Stretched for as long as the item grows or shrinks.
    constexpr int untilItRests = 80;
    m_wanted = wanted;
    m_request.reset();
    m_pause.start(untilItRests, this);
}

// A list keeps pictures ready beyond its edges, where the window goes on.
bool CachedPicture::isInSight() const
{
    QRectF seen = mapRectToScene(boundingRect()) & QRectF(QPointF(), window()->size());
    for (const QQuickItem *around = parentItem(); around; around = around->parentItem()) {
        if (around->clip())
            seen &= around->mapRectToScene(around->clipRect());
    }
    return !seen.isEmpty();
}

void CachedPicture::load(const PicturePlace &place)
{
    m_wanted = place;
    m_file = PictureFile::of(m_url.toLocalFile());
    connect(
        window(), &QQuickWindow::afterAnimating, &ThumbnailLoader::shared(), &ThumbnailLoader::finishFrame, Qt::UniqueConnection);
    update(); // or a picture that is ready for this frame would ask for another one
    m_request = ThumbnailLoader::shared().load(m_url.toLocalFile(), place, isInSight(), [this, place](const QImage &picture) {
        m_request.reset();
        if (!picture.isNull()) {
            if (!window() || this->place() != place)
                polish(); // the item has another size by now
            return show(picture, place);
        }
        ++m_failures;
        m_pause.start(m_failures <= 4 ? 120 : 400, this);
    });
}

void CachedPicture::timerEvent(QTimerEvent *)
{
    constexpr int mostFailures = 12;
    m_pause.stop();
    if (m_failures == mostFailures)
        setMissing(true);
    else if (window())
        load(m_wanted);
}

void CachedPicture::show(const QImage &picture, const PicturePlace &place)
{
    m_picturePlace = place;
    if (picture.cacheKey() == m_picture.cacheKey())
        return;
    const bool wasDrawn = isDrawn();
    m_picture = picture;
    m_pictureChanged = true;
    update();
    if (isDrawn() != wasDrawn)
        Q_EMIT drawnChanged();
}

QRectF CachedPicture::pictureRect() const
{
    if (m_fill != Fitted)
        return boundingRect();
    const qreal scale = window()->effectiveDevicePixelRatio();
    const QSizeF drawn = QSizeF(m_picture.size()) / scale;
    const PicturePlace now = place();
    const bool isAsDrawn = m_picturePlace == now && now.size == (size() * scale).toSize();
    const QSizeF shown = isAsDrawn ? drawn : drawn.scaled(size(), Qt::KeepAspectRatio);
    // Between pixels it would be blurred.
    const auto aligned = [scale](qreal at) { return std::round(at * scale) / scale; };
    return {QPointF(aligned((width() - shown.width()) / 2), aligned((height() - shown.height()) / 2)), shown};
}

QSGNode *CachedPicture::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    if (m_picture.isNull()) {
        delete old;
        return nullptr;
    }
    auto *node = static_cast<QSGImageNode *>(old);
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        m_pictureChanged = true;
    }
    if (std::exchange(m_pictureChanged, false))
        node->setTexture(window()->createTextureFromImage(m_picture));
    // Pixel by pixel, which also spares computers without a graphics card most of the work.
    const bool isExact = m_picturePlace == place() && m_picturePlace.scale == std::round(m_picturePlace.scale);
    node->setFiltering(isExact ? QSGTexture::Nearest : QSGTexture::Linear);
    node->setRect(pictureRect());
    return node;
}
