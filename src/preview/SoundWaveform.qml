import QtQuick
import Pelora.Ui
import Pelora.Preview

// The bars of a sound stage. They are painted twice, dim and bright, and only the edge between the two moves while it plays.
Item {
    id: waveform

    required property SoundStageViewModel view
    readonly property Player player: view.player

    Tip.text: "Click or drag to move through the sound"

    Item {
        anchors.fill: parent
        visible: !waveform.player.failure

        WaveformBars {
            anchors.fill: parent
            levels: waveform.view.levels
            opacity: waveform.view.started ? 0.32 : 0.78
        }
        Item {
            width: parent.width * waveform.view.playedBars
            height: parent.height
            clip: true

            WaveformBars {
                width: waveform.width
                height: waveform.height
                levels: waveform.view.levels
            }
        }
        Rectangle {
            x: parent.width * waveform.player.progress - 1
            width: 2
            height: parent.height
            visible: waveform.player.length > 0
            color: Qt.rgba(1, 1, 1, 0.9)

            Shadow {
                z: -1
                anchors.fill: parent
                radius: 1
                blur: 8
                color: Qt.alpha(PeloraTheme.rose, 0.8)
            }
        }
        Spinner {
            anchors.centerIn: parent
            visible: waveform.view.loading
            color: "white"
        }
    }
    PlayerFailure { player: waveform.player }
    ScrubArea { player: waveform.player }
}
