import QtQuick
import Pelora.Ui

// Scrolls a view to whatever Tab leads to in it. A click scrolls nothing, or else what is clicked would move away from the pointer.
Item {
    id: scroller

    required property Flickable view
    property int margin: 0 // that stays around what is shown
    readonly property Item focused: Keyboard.tabbed ? Window.activeFocusItem : null

    function scrollTo(x, y) {
        const right = view.originX + view.contentWidth + view.rightMargin - view.width;
        const bottom = view.originY + view.contentHeight + view.bottomMargin - view.height;
        view.contentX = Math.max(view.originX - view.leftMargin, Math.min(x, right));
        view.contentY = Math.max(view.originY - view.topMargin, Math.min(y, bottom));
    }

    onFocusedChanged: {
        let shown = focused; // or the view in which that scrolls by itself
        let item = focused;
        for (; item && item !== view.contentItem; item = item.parent) {
            if (item.clip)
                shown = item;
        }
        if (!item)
            return;
        const place = view.contentItem.mapFromItem(shown, -margin, -margin, shown.width + 2 * margin, shown.height + 2 * margin);
        scrollTo(Math.min(place.x, Math.max(view.contentX, place.x + place.width - view.width)),
            Math.min(place.y, Math.max(view.contentY, place.y + place.height - view.height)));
    }
}
