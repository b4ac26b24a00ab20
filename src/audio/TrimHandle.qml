import QtQuick
import Pelora.Ui

// Marks one end of the part of a sound to keep. It is moved with the pointer or, by tenths of a second, with the arrow keys.
Item {
    id: handle

    required property string name
    required property real time
    required property string timeText
    required property Item editor
    required property real length

    signal grabbed
    signal moved(time: real)

    x: (length > 0 ? editor.width * time / length : 0) - width / 2
    width: 24
    height: editor.height
    activeFocusOnTab: true
    Accessible.role: Accessible.Slider
    Accessible.name: name
    Accessible.description: timeText
    Accessible.onIncreaseAction: moved(time + 0.1)
    Accessible.onDecreaseAction: moved(time - 0.1)
    Keys.onLeftPressed: moved(time - 0.1)
    Keys.onRightPressed: moved(time + 0.1)

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: grip.height
        width: 2
        height: parent.height - y
        color: PeloraTheme.rose
    }
    Rectangle {
        id: grip

        anchors.horizontalCenter: parent.horizontalCenter
        width: 14
        height: 22
        radius: 3
        color: PeloraTheme.rose

        Symbol {
            anchors.centerIn: parent
            name: "line.3.horizontal"
            size: 8
            bold: true
            rotation: 90
            color: "white"
        }
        FocusRing {
            corner: 3
            visible: handle.activeFocus && Keyboard.tabbed
        }
    }
    MouseArea {
        function follow(x: real) {
            const place = mapToItem(handle.editor, x, 0).x;
            handle.grabbed();
            handle.moved(Math.max(0, Math.min(place / Math.max(handle.editor.width, 1), 1)) * handle.length);
        }

        anchors.fill: parent
        cursorShape: Qt.SplitHCursor
        preventStealing: true
        onPressed: mouse => follow(mouse.x)
        onPositionChanged: mouse => follow(mouse.x)
    }
}
