/*
 * Draws three coarse versions of a picture over it and fades between them as the phase moves. A
 * new URL clears them and has a worker scale the file; show() then stores the result and asks for
 * a repaint. updatePaintNode() builds the textures once per set of looks, and after that changes
 * only opacity and size.
 */
#include "jobs/mosaic.h"

#include "base/task.h"
#include "media/thumbnail_cache.h"

#include <QFutureWatcher>
#include <QQuickWindow>
#include <QSGOpacityNode>
#include <QSGSimpleTextureNode>

namespace {

std::array<QImage, 3> looks(const QString &file)
{
    std::array<QImage, 3> looks;
    const QImage picture = ThumbnailCache::shared().image(file, {.fill = PicturePlace::Fitted, .size = {640, 640}});
    static constexpr int sides[] = {136, 204, 306};
    // A picture of 640 by 480 becomes 136 by 102, then 204 by 153. If it can't be read, all three
    // stay null and nothing is drawn.
    for (int i = 0; i < 3 && !picture.isNull(); ++i)
        looks[i] = picture.scaled(sides[i], sides[i], Qt::KeepAspectRatio, Qt::SmoothTransformation);
    return looks;
}

// How much of a look shows at a moment of the cycle: each holds for two thirds of its turn and then gives way to the next.
qreal share(int look, qreal phase)
{
    static constexpr int order[] = {0, 1, 2, 3, 2, 1}; // 3 is the picture itself, below this item
    const qreal turn = 6 * phase;
    // Phase 1 gives turn 6, which is held at step 5 with a blend of 1: that shows look 0, as phase
    // 0 does, so the cycle closes without a jump. At phase 0.15, turn is 0.9 and blend about 0.7:
    // look 0 has 0.3, look 1 has 0.7.
    const int now = std::min(int(turn), 5);
    const qreal blend = std::max((turn - now - 0.67) / 0.33, 0.0);
    return (order[now] == look ? 1 - blend : 0) + (order[(now + 1) % 6] == look ? blend : 0);
}

} // namespace

Mosaic::Mosaic(QQuickItem *parent)
    : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(this, &Mosaic::phaseChanged, this, [this] { update(); });
}

void Mosaic::setUrl(const QUrl &url)
{
    if (url == m_url)
        return;
    m_url = url;
    show({});
    Q_EMIT urlChanged();
    if (url.isEmpty())
        return;
    // Qt 6.4's QFuture::then() crashes when its context is gone before the result comes.
    auto *watcher = new QFutureWatcher<Looks>(this);
    connect(watcher, &QFutureWatcherBase::finished, this, [this, url, watcher] {
        watcher->deleteLater();
        // The URL may have changed while the worker ran; a late result must not replace the newer
        // picture's.
        if (url == m_url)
            show(watcher->result());
    });
    watcher->setFuture(onWorker([file = url.toLocalFile()] { return looks(file); }));
}

void Mosaic::show(const Looks &looks)
{
    m_looks = looks;
    m_changed = true;
    update();
}

QSGNode *Mosaic::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    if (m_looks[0].isNull()) {
        delete node;
        return nullptr;
    }
    if (!node || m_changed) {
        delete node;
        node = new QSGNode;
        for (const QImage &look : m_looks) {
            auto *texture = new QSGSimpleTextureNode;
            texture->setTexture(window()->createTextureFromImage(look));
            // Deleting the node then frees its texture as well.
            texture->setOwnsTexture(true);
            // Without smoothing, the enlarged pixels keep hard edges and show as blocks.
            texture->setFiltering(QSGTexture::Nearest);
            auto *opacity = new QSGOpacityNode;
            opacity->appendChildNode(texture);
            node->appendChildNode(opacity);
        }
        m_changed = false;
    }
    for (int look = 0; look < 3; ++look) {
        auto *opacity = static_cast<QSGOpacityNode *>(node->childAtIndex(look));
        opacity->setOpacity(share(look, m_phase));
        static_cast<QSGSimpleTextureNode *>(opacity->firstChild())->setRect(boundingRect());
    }
    return node;
}
