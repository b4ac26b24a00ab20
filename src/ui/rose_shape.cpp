/*
 * Strokes a fixed outline, given in a box of 64 by 88, as large as fits into the item and in its
 * middle. A new colour is stored and asks for a repaint, which reads the colour and the item's
 * size afresh.
 */
#include "ui/rose_shape.h"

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

RoseShape::RoseShape(QQuickItem *parent)
    : QQuickPaintedItem(parent)
{
    setImplicitSize(box.width(), box.height());
    setAntialiasing(true);
}

void RoseShape::setColor(const QColor &color)
{
    if (color == m_color)
        return;
    m_color = color;
    update();
    Q_EMIT colorChanged();
}

void RoseShape::paint(QPainter *painter)
{
    // The smaller scale wins, so nothing is distorted: an item of 128 by 88 would allow 2 and 1,
    // takes 1, and leaves 32 free on either side.
    const qreal scale = std::min(width() / box.width(), height() / box.height());
    // The last of these calls acts on the points first: the box's middle goes to the origin, is
    // scaled there, and then moves to the item's middle.
    painter->translate(width() / 2, height() / 2);
    painter->scale(scale, scale);
    painter->translate(-box.width() / 2, -box.height() / 2);
    // The painter scales the pen as well: at half size the line is 1.9 wide.
    painter->strokePath(rose(), QPen(m_color, 3.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
}
