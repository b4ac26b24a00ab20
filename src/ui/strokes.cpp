/*
 * Draws items that consist of one stroked path. The base class has the colour and the pen, and
 * asks its subclasses for the outline and the line's width, both in the item's coordinates, and
 * for the length of dashes. Any change that is signalled repaints the item. The rose scales a
 * fixed drawing to fit, while the bin and the frame work out theirs from the item's size.
 */
#include "ui/strokes.h"

#include <QPainter>

namespace {

constexpr QSizeF box(64, 88);

QPainterPath rose()
{
    QPainterPath path;
    // Stem and leaves
    path.moveTo(32, 54);
    path.cubicTo(37, 65, 27, 73, 31, 83);
    path.moveTo(33, 72);
    path.cubicTo(20, 75, 16, 65, 17, 62);
    path.cubicTo(27, 60, 32, 65, 33, 72);
    path.moveTo(33, 65);
    path.cubicTo(37, 57, 44, 57, 48, 58);
    path.cubicTo(46, 65, 39, 68, 33, 65);
    // Bloom
    path.moveTo(31, 53);
    path.cubicTo(15, 51, 8, 41, 9, 28);
    path.cubicTo(5, 17, 11, 11, 18, 14);
    path.cubicTo(22, 4, 29, 3, 37, 7);
    path.cubicTo(50, 5, 57, 13, 55, 23);
    path.cubicTo(65, 39, 45, 53, 31, 53);
    // Fold of the petals, and the spiral inside
    path.moveTo(10, 26);
    path.cubicTo(26, 25, 24, 50, 44, 39);
    path.cubicTo(51, 34, 54, 28, 53, 22);
    path.moveTo(18, 15);
    path.cubicTo(29, 11, 36, 14, 39, 20);
    path.cubicTo(48, 27, 40, 35, 33, 34);
    path.cubicTo(25, 35, 21, 28, 26, 23);
    path.cubicTo(29, 19, 34, 21, 35, 25);
    return path;
}

} // namespace

StrokedShape::StrokedShape(QQuickItem *parent)
    : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &StrokedShape::changed, this, [this] { update(); });
}

void StrokedShape::paint(QPainter *painter)
{
    QPen pen(m_color, lineWidth(), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    // Qt counts dashes in widths of the pen, hence the division: 4 long at a width of 2 would be
    // 2.
    if (const qreal dash = dashLength() / lineWidth(); dash > 0) {
        // Round ends would reach into the gaps by half a line's width from both sides.
        pen.setCapStyle(Qt::FlatCap);
        pen.setDashPattern({dash, dash});
    }
    painter->strokePath(outline(), pen);
}

RoseShape::RoseShape(QQuickItem *parent)
    : StrokedShape(parent)
{
    setImplicitSize(box.width(), box.height());
}

qreal RoseShape::scaleToFit() const
{
    return std::min(width() / box.width(), height() / box.height());
}

QPainterPath RoseShape::outline() const
{
    const qreal scale = scaleToFit();
    // The last step acts on the points first. Only the path is scaled here and not the painter, so
    // lineWidth() has to apply the same scale: at a half, the line is 1.9 wide.
    return QTransform::fromTranslate(width() / 2, height() / 2)
        .scale(scale, scale)
        .translate(-box.width() / 2, -box.height() / 2)
        .map(rose());
}

QPainterPath PlainBin::outline() const
{
    // Nothing can be painted beyond the item.
    const qreal w = width() - m_lineWidth;
    const qreal h = height() - m_lineWidth;
    const qreal lid = 0.2 * h;
    const qreal inset = 0.12 * w;
    QPainterPath path;
    path.moveTo(0, lid);
    path.lineTo(w, lid);
    path.addPolygon(QPolygonF({{0.3 * w, lid}, {0.3 * w, 0}, {0.7 * w, 0}, {0.7 * w, lid}}));
    // Like the handle above, the body stays an open line: it starts and ends on the lid, which
    // closes it.
    path.addPolygon(QPolygonF({{inset, lid}, {1.8 * inset, h}, {w - 1.8 * inset, h}, {w - inset, lid}}));
    // Half a line on each side is what w and h left out. In an item 12 wide with a line of 1.2,
    // the path runs from 0.6 to 11.4 and its stroke from 0 to 12.
    return path.translated(m_lineWidth / 2, m_lineWidth / 2);
}

QPainterPath DashedFrame::outline() const
{
    constexpr qreal radius = 4;
    QPainterPath path;
    // The line is 1 wide, so half a unit inwards keeps it whole within the item.
    path.addRoundedRect(boundingRect().adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    return path;
}
