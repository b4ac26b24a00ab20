#pragma once

#include <QColor>
#include <QPainterPath>
#include <QQuickPaintedItem>

// A drawing of one line with round ends, as large as its item.
class StrokedShape : public QQuickPaintedItem {
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit StrokedShape(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) final;

Q_SIGNALS:
    void changed();

protected:
    virtual QPainterPath outline() const = 0;
    virtual qreal lineWidth() const = 0;
    virtual qreal dashLength() const { return 0; } // for a line without gaps

private:
    QColor m_color;
};

// The rose of the mark, in the middle of the item and as large as fits. `RoseMark` draws it in the theme's colour.
class RoseShape : public StrokedShape {
    Q_OBJECT
    QML_ELEMENT

public:
    explicit RoseShape(QQuickItem *parent = nullptr);

protected:
    QPainterPath outline() const override;
    qreal lineWidth() const override { return 3.8 * scaleToFit(); }

private:
    qreal scaleToFit() const;
};

// The frame of a place that is still empty.
class DashedFrame : public StrokedShape {
    Q_OBJECT
    QML_ELEMENT

public:
    using StrokedShape::StrokedShape;

protected:
    QPainterPath outline() const override;
    qreal lineWidth() const override { return 1; }
    qreal dashLength() const override { return 4; }
};

// A waste bin that stays legible at the size of small text.
class PlainBin : public StrokedShape {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal lineWidth MEMBER m_lineWidth NOTIFY changed)

public:
    using StrokedShape::StrokedShape;

protected:
    QPainterPath outline() const override;
    qreal lineWidth() const override { return m_lineWidth; }

private:
    qreal m_lineWidth = 1.2;
};
