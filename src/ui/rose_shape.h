#pragma once

#include <QColor>
#include <QPainterPath>
#include <QQuickPaintedItem>

// The rose of the mark, in the middle of the item and as large as fits. `RoseMark` draws it in the theme's colour.
class RoseShape : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color READ color WRITE setColor NOTIFY colorChanged)

public:
    explicit RoseShape(QQuickItem *parent = nullptr);

    QColor color() const { return m_color; }
    void setColor(const QColor &color);

    void paint(QPainter *painter) override;

Q_SIGNALS:
    void colorChanged();

private:
    QColor m_color;
};
