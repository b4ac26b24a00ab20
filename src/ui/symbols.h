#pragma once

#include <QColor>
#include <QImage>
#include <QQuickItem>

#include <span>

// What a symbol's name draws: a file of Bootstrap Icons, zoomed where it would look smaller or larger than the others.
struct SymbolPicture {
    const char *name;
    const char *file;
    qreal zoom = 1;
};

// Every symbol name that views may use.
std::span<const SymbolPicture> symbolPictures();

// The picture in a square of so many pixels, with a margin of one more on each side.
QImage drawSymbol(const SymbolPicture &picture, int pixels, const QColor &color, bool bold = false);

// Draws a symbol in the middle of the item. Views use `Symbol`, which has the theme's colour.
class SymbolShape : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed) // an unknown name draws nothing, with a warning
    Q_PROPERTY(qreal size MEMBER m_size NOTIFY changed)             // the size of the text beside which the symbol stands
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    Q_PROPERTY(bool bold MEMBER m_bold NOTIFY changed)

public:
    explicit SymbolShape(QQuickItem *parent = nullptr);

    QString name() const { return QLatin1String(m_picture ? m_picture->name : ""); }
    void setName(const QString &name);

Q_SIGNALS:
    void changed();

protected:
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    int side() const { return qRound(m_size * 1.15); }

    const SymbolPicture *m_picture = nullptr;
    qreal m_size = 12;
    QColor m_color;
    bool m_bold = false;
};
