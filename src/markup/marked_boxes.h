#pragma once

#include "model/markup.h"
#include "ui/value_list.h"

#include <QPointF>
#include <QRectF>
#include <QtQml/qqmlregistration.h>

// Where the boxes lie in the picture, as `MarkupOverlay` shows them.
QList<QRectF> areasOf(const QList<MarkupBox> &boxes);

// What the list of marked areas says of one.
struct MarkedBox {
    Q_GADGET
    QML_VALUE_TYPE(markedBox)
    Q_PROPERTY(int number MEMBER id)
    Q_PROPERTY(QString note MEMBER note)

public:
    int id = 0; // its number, from 1
    QString note;
    bool operator==(const MarkedBox &) const = default;
};

// The marked areas of one picture, while the user drags them out and says what should happen there.
class MarkedBoxes : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Whoever lets the user mark a picture has them.")
    Q_PROPERTY(QList<QRectF> boxes READ areas NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)       // MarkedBox
    Q_PROPERTY(QRectF drawing READ drawing NOTIFY drawingChanged) // what is being dragged out, in points; or empty

public:
    static constexpr int most = 6;

    const QList<MarkupBox> &boxes() const { return m_boxes; }
    void setBoxes(const QList<MarkupBox> &boxes);
    QList<QRectF> areas() const { return areasOf(m_boxes); }
    QAbstractItemModel *rows() { return &m_rows; }

    // The pointer has been dragged over a view in which the picture lies at that place.
    Q_INVOKABLE void drag(QPointF from, QPointF to, const QRectF &picture);
    Q_INVOKABLE void drop(); // marks what was dragged out, unless it is tiny or there are enough
    Q_INVOKABLE void giveUp();
    const QRectF &drawing() const { return m_drawing; }

    Q_INVOKABLE void setNote(int number, const QString &note);
    Q_INVOKABLE void remove(int number);
    Q_INVOKABLE void clear() { setBoxes({}); }

Q_SIGNALS:
    void changed();
    void drawingChanged();
    void added(int number); // by the user

private:
    bool has(int number) const { return number >= 1 && number <= m_boxes.size(); }
    void setDrawing(const QRectF &drawing);

    QList<MarkupBox> m_boxes;
    ValueList<MarkedBox> m_rows;
    QRectF m_drawing;
    QRectF m_picture; // where it lay as that was dragged
};
