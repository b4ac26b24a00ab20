import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A panel that belongs to the item in which it stands, and points at it. It stays inside the window and scrolls where there is
// too little room. Its `implicitWidth` may be given.
T.Popup {
    id: popover

    property int edge: Qt.TopEdge // of the item: where the arrow points
    property color color: PeloraTheme.elevated
    default property alias item: content.item
    property alias gutter: content.gutter

    property popoverPlace shown // where it stands

    function place() {
        const window = T.Overlay.overlay;
        if (!window || !parent)
            return;
        const item = parent.mapToItem(window, 0, 0, parent.width, parent.height);
        shown = PopoverPlaces.place(item, Qt.size(implicitWidth, implicitHeight), Qt.size(window.width, window.height), edge);
        const corner = parent.mapFromItem(window, shown.panel.x, shown.panel.y);
        x = corner.x;
        y = corner.y;
        width = shown.panel.width;
        height = shown.panel.height;
    }

    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: topPadding + implicitContentHeight + bottomPadding
    padding: 6
    focus: true
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutsideParent
    onAboutToShow: place()
    onImplicitHeightChanged: place()
    onImplicitWidthChanged: place()

    contentItem: FittedFlickable { id: content }
    background: PeloraPresented {
        color: popover.color

        // The arrow: a square on its corner, half of it under the panel
        Item {
            readonly property int edge: popover.shown.edge
            readonly property bool upright: edge === Qt.TopEdge || edge === Qt.BottomEdge
            readonly property bool before: edge === Qt.TopEdge || edge === Qt.LeftEdge

            x: upright ? Math.max(16, Math.min(popover.shown.tip.x, parent.width - 16)) - 10 : before ? parent.width - 1 : -8
            y: !upright ? Math.max(16, Math.min(popover.shown.tip.y, parent.height - 16)) - 10 : before ? parent.height - 1 : -8
            width: upright ? 20 : 9
            height: upright ? 9 : 20
            clip: true

            Rectangle {
                x: parent.upright || !parent.before ? 3 : -8
                y: !parent.upright || !parent.before ? 3 : -8
                width: 14
                height: 14
                radius: 2
                rotation: 45
                color: popover.color
                border.color: PeloraTheme.border
            }
        }
    }
    Connections {
        target: popover.visible ? popover.T.Overlay.overlay : null
        function onWidthChanged() {
            popover.place();
        }
        function onHeightChanged() {
            popover.place();
        }
    }

    enter: Transition {
        NumberAnimation { property: "opacity"; from: 0; to: 1; duration: 100 }
    }
    exit: Transition {
        NumberAnimation { property: "opacity"; from: 1; to: 0; duration: 80 }
    }
}
