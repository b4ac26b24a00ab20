import QtQuick
import Pelora.Ui

// Tells in large figures what has become of a picture. It fades in over that picture a moment after it is made visible.
Item {
    id: note

    required property string caption
    required property string figure
    required property string detail
    property real presence: 0

    function enter() {
        presence = PeloraTheme.reduceMotion ? 1 : 0;
        entrance.running = visible && !PeloraTheme.reduceMotion;
    }

    component Line: Text {
        anchors.horizontalCenter: parent.horizontalCenter
        textFormat: Text.PlainText
        font.family: PeloraTheme.figures
        color: "white"
    }

    implicitWidth: column.width
    implicitHeight: column.height
    opacity: presence
    scale: 0.96 + 0.04 * presence
    Accessible.role: Accessible.StaticText
    Accessible.name: caption + " " + figure + ", " + detail
    onVisibleChanged: enter()
    Component.onCompleted: enter()

    SequentialAnimation {
        id: entrance

        PauseAnimation { duration: 500 }
        NumberAnimation {
            target: note
            property: "presence"
            to: 1
            duration: 600
            easing.type: Easing.OutQuad
        }
    }
    // Keeps white text legible on a bright picture.
    Shadow {
        anchors.centerIn: parent
        width: parent.width
        height: parent.height
        radius: height / 2
        blur: 70
        color: Qt.rgba(0, 0, 0, 0.4)
    }
    Column {
        id: column

        spacing: 7

        Line {
            text: note.caption
            font.capitalization: Font.AllUppercase
            font.pixelSize: 11
            font.weight: Font.DemiBold
            font.letterSpacing: 3
            opacity: 0.85
        }
        Line {
            text: note.figure
            font.pixelSize: 46
            font.weight: Font.Light
        }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 34
            height: 1
            color: Qt.rgba(1, 1, 1, 0.5)
        }
        Line {
            topPadding: 2
            text: note.detail
            font.pixelSize: 12
            opacity: 0.85
        }
    }
}
