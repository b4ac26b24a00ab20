import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery
import Pelora.Video

// The library's sounds, of which one is laid under the clip.
SheetPage {
    id: library

    required property AddSoundViewModel view

    spacing: 14
    first: list

    Rectangle {
        Layout.fillWidth: true
        Layout.preferredHeight: note.implicitHeight
        visible: !library.view.count
        radius: 4
        color: PeloraTheme.sidebar // the sheet itself is elevated

        PeloraText {
            id: note

            width: parent.width
            padding: 14
            wrapMode: Text.Wrap
            text: "There are no sounds in this workspace yet. Import an audio file (MP3, WAV, M4A, AIFF), make one with "
                + "File → New Audio, or choose Make with AI above."
        }
    }
    ItemGrid {
        id: list

        Layout.fillWidth: true
        Layout.preferredHeight: Math.min(300, contentHeight)
        visible: library.view.count
        items: library.view.sounds
        narrowest: width // one below the other
        tileHeight: 56
        rowGap: 6
        title: "Sounds"
        delegate: AddSoundRow {
            width: list.tileWidth // qmllint disable unqualified
            height: list.tileHeight // qmllint disable unqualified
            view: library.view // qmllint disable unqualified
        }
    }
    PeloraCheckbox {
        visible: library.view.hasOwn
        text: "Keep the clip’s own sound underneath, quieter"
        checked: library.view.keepOwn
        onToggled: library.view.keepOwn = checked
    }
}
