import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Gallery
import Pelora.Video

ToolSheetView {
    id: sheet

    required property LayUnderClipViewModel view

    tool: view
    title: "Add to Clip"
    message: view.message
    implicitWidth: 560
    buttons: PeloraButton {
        text: "Add to Clip"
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
            visible: sheet.view.empty
            radius: 4
            color: PeloraTheme.sidebar // the sheet itself is elevated

            PeloraText {
                id: note

                padding: 14
                text: "There are no clips in this workspace yet."
            }
        }
        ItemGrid {
            id: grid

            Layout.fillWidth: true
            Layout.preferredHeight: 320
            visible: !sheet.view.empty
            items: sheet.view.clips
            narrowest: 150
            tileHeight: 136
            focus: true
            title: "Clips"
            delegate: LayUnderClipTile {
                width: grid.tileWidth // qmllint disable unqualified
                height: grid.tileHeight // qmllint disable unqualified
                view: sheet.view // qmllint disable unqualified
            }
        }
        PeloraCheckbox {
            text: "Keep the clip’s own sound underneath, quieter"
            checked: sheet.view.keepOwn
            onToggled: sheet.view.keepOwn = checked
        }
    }
}
