import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A panel that belongs to the item in which it stands, and points at it. It stays inside the window and scrolls where there is
// too little room. Its `implicitWidth` may be given. Opened by key, it gives the keyboard to its first control, unless somebody
// takes it as it has `opened`. After a click it keeps the keyboard itself, and its fields wait for another one.
T.Popup {
    id: popover

    property string title // for assistive technology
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

    function giveKeyboard() {
        if (opened && Keyboard.pressedLast() && contentItem.Window.activeFocusItem === contentItem.parent)
            contentItem.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason);
    }
    // Or else it would open again with the keyboard where that was the last time.
    function forgetKeyboard() {
        contentItem.focus = true;
        contentItem.focus = false;
    }

    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: topPadding + implicitContentHeight + bottomPadding
    padding: 6
    focus: true
    modal: Keyboard.steers // or keys would lead out of it in Qt 6.8; the pointer may
    dim: false
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutsideParent
    onAboutToShow: place()
    onOpened: Qt.callLater(giveKeyboard) // qmllint disable
    onClosed: forgetKeyboard()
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
    Binding {
        target: popover.contentItem.parent.Accessible
        property: "name"
        value: popover.title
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
