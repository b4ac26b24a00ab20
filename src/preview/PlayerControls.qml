import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview

// The row of controls that lies on the picture of a `PlayerView`.
FocusScope {
    id: controls

    required property Player player
    property bool filling: false // the screen
    readonly property bool inUse: hover.hovered || activeFocus || (player?.scrubbing ?? false)
    property alias radius: face.radius
    property alias border: face.border

    signal fullScreenAsked

    implicitHeight: 40

    Rectangle {
        id: face

        anchors.fill: parent
        color: Qt.rgba(0.07, 0.07, 0.08, 0.78)
    }
    HoverHandler { id: hover }
    MouseArea { anchors.fill: parent } // a click beside a button is not meant for the picture
    RowLayout {
        anchors.fill: parent
        anchors.leftMargin: 6
        anchors.rightMargin: 6
        spacing: 6

        SymbolButton {
            symbol: controls.player?.playing ? "pause.fill" : "play.fill"
            tip: controls.player?.playing ? "Pause" : "Play"
            size: 15
            color: "white"
            onClicked: controls.player?.toggle()
        }
        PeloraText {
            text: controls.player?.timeText ?? ""
            font.family: PeloraTheme.figures
            font.pixelSize: 11
            color: Qt.rgba(1, 1, 1, 0.85)
        }
        PlayerTrack {
            Layout.fillWidth: true
            Layout.leftMargin: 4
            Layout.rightMargin: 4
            player: controls.player
            large: true
        }
        PeloraText {
            text: controls.player?.lengthText ?? ""
            font.family: PeloraTheme.figures
            font.pixelSize: 11
            color: Qt.rgba(1, 1, 1, 0.6)
        }
        SymbolButton {
            enabled: controls.player?.hasSound ?? false
            symbol: controls.player?.muted ? "speaker.slash" : "speaker.wave.2"
            tip: controls.player?.muted ? "Unmute" : "Mute"
            size: 14
            color: "white"
            onClicked: controls.player.muted = !controls.player.muted
        }
        SymbolButton {
            symbol: controls.filling ? "arrow.down.right.and.arrow.up.left" : "arrow.up.left.and.arrow.down.right"
            tip: controls.filling ? "Exit Full Screen" : "Enter Full Screen"
            color: "white"
            onClicked: controls.fullScreenAsked()
        }
    }
}
