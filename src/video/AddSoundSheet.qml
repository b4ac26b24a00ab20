import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Gallery
import Pelora.Video

ToolSheetView {
    id: sheet

    required property AddSoundViewModel view

    tool: view
    title: "Add Sound"
    message: view.message
    implicitWidth: 540
    leadingButtons: PeloraText {
        anchors.verticalCenter: parent?.verticalCenter
        text: "Free: done on this computer."
        color: PeloraTheme.secondary
    }
    buttons: PeloraButton {
        text: "Add Sound"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.add()
    }

    ColumnLayout {
        spacing: 14

        Rectangle {
            Layout.fillWidth: true
            Layout.preferredHeight: note.implicitHeight
            visible: !sheet.view.count
            radius: 4
            color: PeloraTheme.sidebar // the sheet itself is elevated

            PeloraText {
                id: note

                width: parent.width
                padding: 14
                wrapMode: Text.Wrap
                text: "There are no sounds in this workspace yet. Import an audio file (MP3, WAV, M4A, AIFF)."
            }
        }
        ItemGrid {
            id: list

            Layout.fillWidth: true
            Layout.preferredHeight: Math.min(300, contentHeight)
            visible: sheet.view.count
            items: sheet.view.sounds
            narrowest: width // one below the other
            tileHeight: 56
            rowGap: 6
            focus: true
            Accessible.name: "Sounds"
            delegate: AddSoundRow {
                width: list.tileWidth // qmllint disable unqualified
                height: list.tileHeight // qmllint disable unqualified
                view: sheet.view // qmllint disable unqualified
            }
        }
        PeloraCheckbox {
            visible: sheet.view.hasOwn
            text: "Keep the clip’s own sound underneath, quieter"
            checked: sheet.view.keepOwn
            onToggled: sheet.view.keepOwn = checked
        }
    }
}
