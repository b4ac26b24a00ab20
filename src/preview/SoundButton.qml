import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview

// The round button of a sound stage, which plays and pauses.
T.AbstractButton {
    id: button

    required property Player player
    property bool large: false

    implicitWidth: large ? 56 : 28
    implicitHeight: implicitWidth
    opacity: down ? 0.8 : 1
    focusPolicy: Qt.TabFocus
    Accessible.name: player.playing ? "Pause" : "Play"
    Tip.text: player.playing ? "Pause (Space)" : "Play (Space)"
    onClicked: player.toggle()

    Shadow {
        anchors.fill: parent
        radius: button.width / 2
        blur: button.large ? 20 : 7
        color: Qt.alpha(PeloraTheme.rose, 0.45)
    }
    Rectangle {
        anchors.fill: parent
        radius: width / 2
        rotation: -45
        gradient: Gradient {
            GradientStop { position: 0; color: PeloraTheme.rose }
            GradientStop { position: 1; color: Qt.rgba(0.55, 0.49, 0.97, 1) }
        }
    }
    Symbol {
        anchors.centerIn: parent
        name: button.player.playing ? "pause.fill" : "play.fill"
        size: button.large ? 20 : 12
        color: "white"
    }
    FocusRing {
        corner: button.width / 2
        visible: button.activeFocus
    }
}
