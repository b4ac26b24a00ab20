#pragma once

#include <QQuickPaintedItem>

// Dims all of a picture but its marked areas, which are given in shares of its size.
class MarkVeil : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<QRectF> marks MEMBER m_marks NOTIFY marksChanged)

public:
    explicit MarkVeil(QQuickItem *parent = nullptr);

    void paint(QPainter *painter) override;

Q_SIGNALS:
    void marksChanged();

private:
    QList<QRectF> m_marks;
};
