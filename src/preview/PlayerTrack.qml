import QtQuick
import Pelora.Ui
import Pelora.Preview

// The thin rail with a knob that shows where a player is, and moves it with the pointer or the arrow keys. It is made for a dark
// ground.
Item {
    id: track

    required property Player player
    property bool large: false
    readonly property real played: width * (player?.progress ?? 0)
    readonly property string value: player ? player.timeText + " of " + player.lengthText : "" // read by assistive technology

    implicitHeight: large ? 20 : 14
    opacity: player?.length > 0 ? 1 : 0.4
    activeFocusOnTab: true
    Accessible.role: Accessible.Slider
    Accessible.name: "Position"
    Accessible.description: value
    Accessible.onIncreaseAction: player?.adjust(1)
    Accessible.onDecreaseAction: player?.adjust(-1)
    Keys.onLeftPressed: player?.adjust(-1)
    Keys.onRightPressed: player?.adjust(1)

    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        height: track.large ? 4 : 3
        radius: height / 2
        color: Qt.rgba(1, 1, 1, 0.16)

        Rectangle {
            width: track.played
            height: parent.height
            radius: parent.radius
            gradient: Gradient {
                orientation: Gradient.Horizontal

                GradientStop { position: 0; color: PeloraTheme.rose }
                GradientStop { position: 1; color: Qt.rgba(0.55, 0.49, 0.97, 1) }
            }
        }
    }
    Rectangle {
        x: Math.max(Math.min(track.played - width / 2, track.width - width), 0)
        anchors.verticalCenter: parent.verticalCenter
        width: track.large ? 12 : 9
        height: width
        radius: width / 2
        color: "white"

        Shadow {
            z: -1
            anchors.fill: parent
            radius: parent.width / 2
            blur: 6
            color: Qt.alpha(PeloraTheme.rose, 0.7)
        }
    }
    FocusRing { visible: track.activeFocus && Keyboard.tabbed }
    ScrubArea { player: track.player }
}
