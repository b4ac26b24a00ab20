import QtQuick
import Pelora.Ui

// Scrolls a view to whatever Tab leads to in it. A click scrolls nothing, or else what is clicked would move away from the pointer.
Item {
    id: scroller

    required property Flickable view
    property int margin: 0 // that stays around what is shown
    readonly property Item focused: Keyboard.tabbed ? Window.activeFocusItem : null

    function scrollTo(x, y) {
        view.contentX = Math.max(view.originX, Math.min(x, view.originX + view.contentWidth - view.width));
        view.contentY = Math.max(view.originY, Math.min(y, view.originY + view.contentHeight - view.height));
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
