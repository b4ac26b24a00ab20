pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Upkeep

// The settings for the folders whose new files come into the library by themselves.
SettingsPage {
    id: pane

    required property WatchedFoldersViewModel view

    PeloraText {
        text: "Watched folders"
        font.pixelSize: PeloraTheme.title2.pixelSize
        font.weight: Font.Medium
        Accessible.role: Accessible.Heading
    }
    SettingsText {
        text: "New images and videos saved to these folders are copied into your library, with prompts recovered where the "
            + "file carries them. The originals are left where they are."
    }
    SettingsText {
        topPadding: 12
        bottomPadding: 12
        visible: !pane.view.rows.length
        text: "No folders yet. Add your downloads folder, or the output folder of ComfyUI or another generator."
    }
    Repeater {
        model: pane.view.rows.length // a row stays the same, with the keyboard on it, when its folder changes

        FolderRow { }
    }
    RowLayout {
        width: parent.width
        spacing: 12

        PeloraButton {
            text: "Add Folder…"
            enabled: pane.view.canAdd
            onClicked: pane.view.add()
        }
        SettingsText {
            Layout.fillWidth: true
            horizontalAlignment: Text.AlignRight
            text: pane.view.lastImport
        }
    }

    component FolderRow: RowLayout {
        id: row

        required property int index
        readonly property var folder: pane.view.rows[index] ?? {} // WatchedFolderRow

        width: parent?.width ?? 0
        spacing: 10
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        Symbol {
            name: "folder.badge.gearshape"
            size: 16
            color: PeloraTheme.secondary
        }
        ColumnLayout {
            spacing: 2

            PeloraText {
                Layout.fillWidth: true
                text: row.folder.name ?? ""
                elide: Text.ElideRight
                font.pixelSize: 12
                font.weight: Font.Medium
            }
            PeloraText {
                Layout.fillWidth: true
                text: row.folder.path ?? ""
                elide: Text.ElideMiddle
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: row.folder.problem ?? ""
                font: PeloraTheme.subheadline
                color: PeloraTheme.warning
            }
        }
        DropdownButton {
            Layout.preferredWidth: 130
            text: row.folder.destination ?? ""
            Accessible.name: "Destination: " + text
            onOpening: choices = pane.view.destinations(row.folder.id)
        }
        SymbolButton {
            symbol: "minus.circle"
            tip: "Stop watching"
            onClicked: pane.view.remove(row.folder.id)
            onDoubleClicked: { } // or the second click would meet the next folder
        }
    }
}
