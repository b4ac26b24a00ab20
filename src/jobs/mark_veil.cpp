/*
 * Fills the item with translucent black, out of which each marked rectangle is cut.
 */
#include "jobs/mark_veil.h"

#include <QPainter>
#include <QPainterPath>

MarkVeil::MarkVeil(QQuickItem *parent)
    : QQuickPaintedItem(parent)
{
    connect(this, &MarkVeil::marksChanged, this, [this] { update(); });
}

void MarkVeil::paint(QPainter *painter)
{
    // On an item 400 wide, a mark from 0.25 with width 0.5 spans 100 to 300.
    const auto toItem = QTransform::fromScale(width(), height());
    QPainterPath veil;
    veil.addRect(boundingRect());
    for (const QRectF &mark : m_marks) {
        QPainterPath hole;
        hole.addRect(toItem.mapRect(mark));
        veil -= hole;
    }
    painter->fillPath(veil, QColor(0, 0, 0, 71));
}
