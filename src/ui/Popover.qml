import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A panel that belongs to an item and points at it. It stays inside the window and scrolls where there is too little room.
T.Popup {
    id: popover

    property Item anchor: parent
    property int edge: Qt.TopEdge // of the anchor: where the arrow points
    default property alias item: content.item

    // Where there is room, and where the arrow's tip is
    property int side: edge
    property point tip
    readonly property int gap: 9
    readonly property int margin: 8

    function place() {
        const window = T.Overlay.overlay;
        if (!window || !anchor)
            return;
        const at = anchor.mapToItem(window, 0, 0, anchor.width, anchor.height);
        const room = {
            [Qt.TopEdge]: at.top - gap - margin,
            [Qt.BottomEdge]: window.height - at.bottom - gap - margin,
            [Qt.LeftEdge]: at.left - gap - margin,
            [Qt.RightEdge]: window.width - at.right - gap - margin
        };
        const opposite = {[Qt.TopEdge]: Qt.BottomEdge, [Qt.BottomEdge]: Qt.TopEdge, [Qt.LeftEdge]: Qt.RightEdge, [Qt.RightEdge]: Qt.LeftEdge};
        const upright = edge === Qt.TopEdge || edge === Qt.BottomEdge;
        const wanted = upright ? implicitHeight : width;
        side = wanted > room[edge] && room[opposite[edge]] > room[edge] ? opposite[edge] : edge;
        height = Math.min(implicitHeight, upright ? room[side] : window.height - 2 * margin);
        const inside = (value, length, all) => Math.max(margin, Math.min(value, all - margin - length));
        const middle = Qt.point(at.left + at.width / 2, at.top + at.height / 2);
        const left = side === Qt.LeftEdge ? at.left - gap - width : side === Qt.RightEdge ? at.right + gap : inside(middle.x - width / 2, width, window.width);
        const top = side === Qt.TopEdge ? at.top - gap - height : side === Qt.BottomEdge ? at.bottom + gap : inside(middle.y - height / 2, height, window.height);
        tip = Qt.point(middle.x - left, middle.y - top);
        const corner = anchor.mapFromItem(window, left, top);
        x = corner.x;
        y = corner.y;
    }

    parent: anchor
    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: topPadding + implicitContentHeight + bottomPadding
    padding: 6
    focus: true
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside
    onAboutToShow: place()
    onImplicitHeightChanged: place()
    onWidthChanged: place()

    contentItem: FittedFlickable { id: content }
    background: PeloraPresented {
        // The arrow: a square on its corner, half of it under the panel
        Item {
            readonly property bool upright: popover.side === Qt.TopEdge || popover.side === Qt.BottomEdge

            x: upright ? Math.max(16, Math.min(popover.tip.x, parent.width - 16)) - width / 2 : popover.side === Qt.LeftEdge ? parent.width - 1 : 1 - width
            y: !upright ? Math.max(16, Math.min(popover.tip.y, parent.height - 16)) - height / 2 : popover.side === Qt.TopEdge ? parent.height - 1 : 1 - height
            width: upright ? 20 : 9
            height: upright ? 9 : 20
            clip: true

            Rectangle {
                x: parent.upright ? 3 : popover.side === Qt.LeftEdge ? -8 : 3
                y: !parent.upright ? 3 : popover.side === Qt.TopEdge ? -8 : 3
                width: 14
                height: 14
                radius: 2
                rotation: 45
                color: PeloraTheme.elevated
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
