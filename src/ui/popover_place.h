#pragma once

#include <QObject>
#include <QRectF>
#include <QtQml/qqmlregistration.h>

// Where a `Popover` stands in its window.
struct PopoverPlace {
    Q_GADGET
    QML_VALUE_TYPE(popoverPlace)
    Q_PROPERTY(QRectF panel MEMBER panel)
    Q_PROPERTY(int edge MEMBER edge)
    Q_PROPERTY(QPointF tip MEMBER tip)

public:
    QRectF panel;
    int edge = Qt::TopEdge; // the edge of the item at which the panel stands
    QPointF tip;            // the tip of the arrow, in the panel's coordinates
};

// Puts the panel beside the wanted edge of the item, or beside the opposite edge when it lacks room and that has more. The panel
// shrinks where there is too little room.
PopoverPlace placePopover(QRectF item, QSizeF panel, QSizeF window, Qt::Edge edge);

class PopoverPlaces : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE PopoverPlace place(const QRectF &item, const QSizeF &panel, const QSizeF &window, int edge) const
    {
        return placePopover(item, panel, window, Qt::Edge(edge));
    }
};
