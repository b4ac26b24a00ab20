pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Sequences

// The sounds under the clips of a sequence.
Column {
    id: sounds

    required property SequenceSoundsViewModel view

    spacing: 6
    Accessible.role: Accessible.List
    Accessible.name: "Sounds"

    PeloraText {
        width: parent.width
        visible: sounds.view.empty
        text: "No sound added. Add a voice, music or sound effects to play under the clips."
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
    Repeater {
        model: sounds.view.rows

        SequenceSoundRow {
            width: sounds.width
            view: sounds.view
        }
    }
}
