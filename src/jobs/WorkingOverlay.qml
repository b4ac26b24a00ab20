import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Jobs

// Lies over a picture, clip or sound while a model works on it: light that tells the kind of work, and a caption.
Item {
    id: overlay

    required property int work // InPlaceWork.Edit …
    required property string caption
    required property date since
    property string detail
    property list<rect> marks // in shares of the picture, for EditMarked
    property url picture // for Upscale
    property int seed: 0
    property bool backdrop: false // there is no picture below
    property bool sound: false
    property bool lit: true // else only the caption shows
    property real footing: 0 // height at the lower edge that belongs to a player's controls
    property real room: width // for the caption, which may be wider than a narrow picture

    component PillText: Text {
        textFormat: Text.PlainText
        elide: Text.ElideRight
        font.family: PeloraTheme.callout.family
        font.pixelSize: 12
        font.weight: Font.Medium
        color: "white"
    }

    Accessible.role: Accessible.StaticText
    Accessible.name: caption + (detail ? ", " + detail : "")

    Item {
        anchors.fill: parent
        visible: overlay.lit
        clip: true

        MarkVeil {
            anchors.fill: parent
            visible: overlay.work === InPlaceWork.EditMarked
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
            footing: overlay.footing
        }
    }
    Rectangle {
        // Below a picture that it would hide.
        readonly property bool outside: overlay.height < 4 * height

        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        anchors.bottomMargin: outside ? -height - 14 : overlay.footing + 14
        width: Math.min(pill.implicitWidth + 24, overlay.room)
        height: pill.implicitHeight + 14
        radius: height / 2
        color: Qt.rgba(0, 0, 0, 0.66)

        RowLayout {
            id: pill

            anchors.centerIn: parent
            width: parent.width - 24
            spacing: 7

            GeneratingSparkle { size: 13 }
            PillText {
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                text: overlay.caption
            }
            PillText {
                visible: overlay.detail
                text: "·"
            }
            PillText {
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                visible: text
                text: overlay.detail
            }
            PillText { text: "·" }
            ElapsedTime {
                since: overlay.since
                font.pixelSize: 12
                font.weight: Font.Medium
                color: "white"
            }
        }
    }
}
