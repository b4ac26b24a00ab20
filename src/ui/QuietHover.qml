import QtQuick
import Pelora.Ui

// Whether the pointer is inside the item around this one, as hover effects want to know it: while a menu is open nothing
// changes. An item of its own, since a button that has a handler answers to every mouse button.
Item {
    id: hover

    property bool inside: false

    anchors.fill: parent

    HoverHandler {
        id: handler

        onHoveredChanged: {
            if (!MenuWatch.open)
                hover.inside = hovered;
        }
    }
    Connections {
        target: MenuWatch
        function onPeloraMenuClosed() {
            hover.inside = handler.hovered;
        }
    }
}
