import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Audio

// The waveform of a sound, with the handles at the part to keep. Bars outside of that are dim.
Rectangle {
    id: editor

    required property TrimSoundViewModel view

    implicitHeight: 150
    radius: 4
    color: Qt.rgba(0.055, 0.058, 0.07, 1)

    Item {
        id: bars

        y: 8
        width: parent.width
        height: parent.height - 16
        visible: !editor.view.player.failure

        WaveformBars {
            anchors.fill: parent
            levels: editor.view.levels
            opacity: 0.22
        }
        Item {
            x: parent.width * editor.view.firstKept
            width: parent.width * editor.view.lastKept - x
            height: parent.height
            clip: true

            WaveformBars {
                x: -parent.x
                width: bars.width
                height: parent.height
                levels: editor.view.levels
            }
        }
    }
    Spinner {
        anchors.centerIn: parent
        visible: editor.view.loading
        color: "white"
    }
    PlayerFailure { player: editor.view.player }
    Rectangle {
        x: parent.width * editor.view.player.progress - 1
        width: 2
        height: parent.height
        visible: editor.view.player.playing
        color: "white"

        Shadow {
            z: -1
            anchors.fill: parent
            radius: 1
            blur: 10
            color: Qt.alpha(PeloraTheme.rose, 0.8)
        }
    }
    TrimHandle {
        z: editor.view.end < editor.view.length ? 0 : 1 // or nobody could take it from below the other one at the very end
        editor: editor
        name: "Start"
        time: editor.view.start
        timeText: editor.view.startText
        length: editor.view.length
        onGrabbed: editor.view.stop()
        onMoved: time => editor.view.start = time
    }
    TrimHandle {
        editor: editor
        name: "End"
        time: editor.view.end
        timeText: editor.view.endText
        length: editor.view.length
        onGrabbed: editor.view.stop()
        onMoved: time => editor.view.end = time
    }
}
