import QtQuick
import Pelora.Ui

// Whether the pointer is inside the item, as hover effects want to know it: while a menu is open nothing changes.
HoverHandler {
    id: hover

    property bool inside: false
    property Connections menus: Connections {
        target: MenuWatch
        function onPeloraMenuClosed() {
            hover.inside = hover.hovered;
        }
    }

    onHoveredChanged: {
        if (!MenuWatch.open)
            inside = hovered;
    }
}
