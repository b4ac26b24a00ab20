/*
 * Picks the side of the item on which the panel stands, shrinks the panel to the room there and
 * keeps it within the window's margins. The sums are done once, for above and below; the other two
 * sides swap the axes before and after.
 */
#include "ui/popover_place.h"

#include <algorithm>

PopoverPlace placePopover(QRectF item, QSizeF panel, QSizeF window, Qt::Edge edge)
{
    constexpr qreal gap = 9; // for the arrow
    constexpr qreal margin = 8;

    // Left and right are above and below with x and y exchanged.
    const auto exchange = [](const QRectF &rect) { return QRectF(rect.y(), rect.x(), rect.height(), rect.width()); };
    const bool aside = edge == Qt::LeftEdge || edge == Qt::RightEdge;
    if (aside) {
        item = exchange(item);
        panel.transpose();
        window.transpose();
    }

    const qreal above = item.top() - gap - margin;
    const qreal below = window.height() - item.bottom() - gap - margin;
    const bool wantedAbove = edge == Qt::TopEdge || edge == Qt::LeftEdge;
    // With an item from 100 to 120 in a window 400 high, 83 is free above and 263 below, so a
    // panel 200 high that is wanted above goes below.
    const bool isAbove = wantedAbove ? panel.height() <= above || above >= below : panel.height() > below && above > below;
    const qreal height = std::min(panel.height(), isAbove ? above : below);
    const qreal width = std::min(panel.width(), window.width() - 2 * margin);
    // The arrow keeps to this even where the margin pushes the panel aside: with the middle at 20
    // and a width of 100, the panel starts at 8 and the tip is at 12.
    const qreal middle = item.center().x();
    const QRectF place(std::clamp(middle - width / 2, margin, window.width() - margin - width),
        isAbove ? item.top() - gap - height : item.bottom() + gap, width, height);

    if (aside)
        return {exchange(place), isAbove ? Qt::LeftEdge : Qt::RightEdge, QPointF(0, middle - place.x())};
    return {place, isAbove ? Qt::TopEdge : Qt::BottomEdge, QPointF(middle - place.x(), 0)};
}
