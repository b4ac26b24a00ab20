/*
 * Draws a blurred rounded rectangle into a small image, and has a nine-patch node stretch it over
 * the item and the blur around it. The image is kept as long as half the size it was drawn for
 * stays the same, so a large item can grow by new bounds alone. A change of radius, blur or colour
 * forgets that size and so forces a new image.
 */
#include "ui/shadow.h"

#include <QQuickWindow>
#include <QSGNinePatchNode>

#include <cmath>

namespace {

// The shadow of a rounded rectangle, given by half its size. Its middle row and column can be stretched.
QImage picture(QSizeF half, qreal radius, qreal blur, const QColor &color)
{
    const int cx = int(std::ceil(half.width() + blur));
    const int cy = int(std::ceil(half.height() + blur));
    // The odd size gives one row and one column right in the middle, which the node can stretch.
    QImage image(2 * cx + 1, 2 * cy + 1, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const qreal dx = std::abs(x - cx) - (half.width() - radius);
            const qreal dy = std::abs(y - cy) - (half.height() - radius);
            // The distance from the rounded edge, negative inside: at a corner with a radius of 8,
            // dx 6 and dy 8 give 10 - 8 = 2.
            const qreal outside = std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) + std::min(std::max(dx, dy), 0.0) - radius;
            // The edge itself gets half the colour's alpha, and a point as far out as the blur
            // about a fortieth: of 46, that is 23 and 1.
            const qreal share = 0.5 * std::erfc(outside / (blur / 2) / std::sqrt(2));
            image.setPixel(x, y, qPremultiply(qRgba(color.red(), color.green(), color.blue(), int(color.alpha() * share))));
        }
    }
    return image;
}

} // namespace

Shadow::Shadow(QQuickItem *parent)
    : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(this, &Shadow::changed, this, [this] {
        // An invalid size equals no real one, so the next paint can't keep the old texture.
        m_drawn = {};
        update();
    });
}

void Shadow::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    update();
}

QSGNode *Shadow::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    auto *node = static_cast<QSGNinePatchNode *>(old);
    // Beyond this the texture stretches.
    const QSizeF half = (size() / 2).boundedTo(QSizeF(m_radius + m_blur, m_radius + m_blur));
    if (!node || half != m_drawn) {
        delete node;
        node = window()->createNinePatchNode();
        const qreal scale = window()->effectiveDevicePixelRatio();
        const QImage image = picture(half * scale, m_radius * scale, m_blur * scale, m_color);
        // Rounded up, the two halves would overlap.
        const qreal dx = std::min((image.width() - 1) / scale, width() + 2 * m_blur) / 2;
        const qreal dy = std::min((image.height() - 1) / scale, height() + 2 * m_blur) / 2;
        node->setTexture(window()->createTextureFromImage(image));
        node->setDevicePixelRatio(scale);
        // With radius 8, blur 6 and scale 1, a large item has an image 41 wide and paddings of 20,
        // which leaves just the middle column between them.
        node->setPadding(dx, dy, dx, dy);
        m_drawn = half;
    }
    node->setBounds(boundingRect().adjusted(-m_blur, -m_blur, m_blur, m_blur));
    node->update();
    return node;
}
