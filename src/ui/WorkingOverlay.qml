import QtQuick
import Pelora.Ui

// Lies over a picture, clip or sound while a model works on it: light that tells the kind of work, and a caption.
Item {
    id: overlay

    required property int work // Working.Edit …
    required property string caption
    required property date since
    property string detail
    property list<rect> marks // in shares of the picture, for EditMarked
    property string picture // its file, for Upscale
    property int seed: 0
    property bool backdrop: false // there is no picture below
    property bool sound: false

    component PillText: Text {
        anchors.verticalCenter: parent.verticalCenter
        textFormat: Text.PlainText
        font.pixelSize: 12
        font.weight: Font.Medium
        color: "white"
    }

    clip: true
    Accessible.role: Accessible.StaticText
    Accessible.name: caption + (detail ? ", " + detail : "")

    MarkVeil {
        anchors.fill: parent
        visible: overlay.work === Working.EditMarked
        marks: overlay.marks
    }
    GeneratingWaveform {
        anchors.fill: parent
        visible: overlay.sound
        seed: overlay.seed
        large: true
    }
    GeneratingBackdrop {
        anchors.fill: parent
        visible: overlay.backdrop && !overlay.sound
        seed: overlay.seed
    }
    WorkingLights {
        anchors.fill: parent
        visible: !overlay.sound
        work: overlay.work
        marks: overlay.marks
        picture: overlay.picture
        seed: overlay.seed
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 14
        width: pill.width + 24
        height: pill.height + 14
        radius: height / 2
        color: Qt.rgba(0, 0, 0, 0.66)

        Row {
            id: pill

            anchors.centerIn: parent
            spacing: 7

            GeneratingSparkle {
                anchors.verticalCenter: parent.verticalCenter
                size: 13
            }
            PillText { text: overlay.caption }
            PillText { text: "·"; visible: overlay.detail }
            PillText { text: overlay.detail; visible: text }
            PillText { text: "·" }
            ElapsedTime {
                anchors.verticalCenter: parent.verticalCenter
                since: overlay.since
                font.pixelSize: 12
                font.weight: Font.Medium
                color: "white"
            }
        }
    }
}
