#pragma once

#include <QColor>
#include <QQuickItem>

// The soft shadow of a rounded rectangle of this item's size. It reaches beyond the item by the blur, and costs one small
// texture.
class Shadow : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY changed)
    Q_PROPERTY(qreal blur MEMBER m_blur NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    explicit Shadow(QQuickItem *parent = nullptr);

Q_SIGNALS:
    void changed();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;

private:
    qreal m_radius = 8;
    qreal m_blur = 6;
    QColor m_color = QColor(0, 0, 0, 46);
    QSizeF m_drawn; // half the size for which the texture was drawn; invalid after a change
};
