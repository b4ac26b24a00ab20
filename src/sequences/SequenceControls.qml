import QtQuick
import Pelora.Ui
import Pelora.Sequences

// The ways to add to a sequence, and how its clips go together. Where they don't fit side by side, there are two lines.
Item {
    id: controls

    required property SequenceControlsViewModel view
    readonly property bool broken: adding.width + 12 + joining.width > width

    implicitHeight: broken ? joining.y + joining.height : adding.height

    component Label: PeloraText {
        anchors.verticalCenter: parent?.verticalCenter
        color: PeloraTheme.secondary
    }

    Row {
        id: adding

        spacing: 12

        PeloraButton {
            visible: !controls.view.planned
            symbol: "film"
            text: "Add Clip"
            onClicked: controls.view.addClips()
        }
        PeloraButton {
            symbol: "waveform"
            text: "Add Sound"
            onClicked: controls.view.addSounds()
        }
        PeloraButton {
            symbol: "scissors"
            text: "Trim Clip"
            tip: controls.view.trimTip
            enabled: controls.view.trimmable
            onClicked: controls.view.trim()
        }
    }
    Row {
        id: joining

        x: controls.broken ? 0 : controls.width - width
        y: controls.broken ? adding.height + 8 : 0
        spacing: 12

        Row {
            spacing: 6

            Label { text: "Between clips" }
            DropdownButton {
                text: controls.view.transition
                tip: "How one clip gives way to the next"
                Accessible.name: "Between clips, " + text
                onOpening: choices = controls.view.transitions()
            }
        }
        Row {
            spacing: 6

            Label { text: "Clips' own sound" }
            DropdownButton {
                text: controls.view.clipSound
                tip: "How loud the sound recorded with the clips plays under any sounds you add"
                Accessible.name: "Clips' own sound, " + text
                onOpening: choices = controls.view.clipSounds()
            }
        }
    }
}
