/*
 * Turns drags over a picture into a numbered list of boxes, kept as fractions of the picture's
 * size. drag() follows the pointer in the view's points, drop() converts the outline into
 * fractions, and setBoxes() is where each change to the list ends, so that the rows and the signal
 * keep up with it.
 */
#include "markup/marked_boxes.h"

#include <QLineF>

QList<QRectF> areasOf(const QList<MarkupBox> &boxes)
{
    QList<QRectF> areas;
    for (const MarkupBox &box : boxes)
        areas.append({box.x, box.y, box.width, box.height});
    return areas;
}

void MarkedBoxes::setBoxes(const QList<MarkupBox> &boxes)
{
    if (boxes == m_boxes)
        return;
    m_boxes = boxes;
    QList<MarkedBox> rows;
    for (const MarkupBox &box : boxes)
        rows.append({int(rows.size()) + 1, box.note});
    m_rows.set(rows);
    Q_EMIT changed();
}

void MarkedBoxes::drag(QPointF from, QPointF to, const QRectF &picture)
{
    constexpr qreal far = 4; // or else it is a click
    // The distance counts only until the outline has an area; after that the box may shrink again
    // under the pointer.
    if (m_drawing.isEmpty() && QLineF(from, to).length() < far)
        return;
    m_picture = picture;
    setDrawing(QRectF(from, to).normalized() & picture);
}

void MarkedBoxes::drop()
{
    constexpr qreal tiny = 8;
    const QRectF drawn = m_drawing;
    setDrawing({});
    if (drawn.width() <= tiny || drawn.height() <= tiny || m_boxes.size() >= most)
        return;
    // In a picture that lies at x = 100 and is 400 wide, a box drawn at 200 and 100 wide gets x =
    // 0.25 and width = 0.25.
    setBoxes(m_boxes
        + QList<MarkupBox>{{.x = (drawn.x() - m_picture.x()) / m_picture.width(),
            .y = (drawn.y() - m_picture.y()) / m_picture.height(),
            .width = drawn.width() / m_picture.width(),
            .height = drawn.height() / m_picture.height()}});
    Q_EMIT added(int(m_boxes.size()));
}

void MarkedBoxes::giveUp()
{
    setDrawing({});
}

void MarkedBoxes::setDrawing(const QRectF &drawing)
{
    if (std::exchange(m_drawing, drawing) != drawing)
        Q_EMIT drawingChanged();
}

void MarkedBoxes::setNote(int number, const QString &note)
{
    if (!has(number))
        return;
    QList<MarkupBox> boxes = m_boxes;
    boxes[number - 1].note = note;
    setBoxes(boxes);
}

void MarkedBoxes::remove(int number)
{
    if (!has(number))
        return;
    QList<MarkupBox> boxes = m_boxes;
    // The boxes behind it move up: without box 2, box 3 becomes 2.
    boxes.removeAt(number - 1);
    setBoxes(boxes);
}
