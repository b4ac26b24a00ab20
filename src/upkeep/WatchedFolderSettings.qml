pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Upkeep

// The settings for the folders whose new files come into the library by themselves.
FocusScope {
    id: pane

    required property WatchedFoldersViewModel view

    component Quiet: PeloraText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        lineHeight: 1.15
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 26
        spacing: 14

        PeloraText {
            text: "Watched folders"
            font.pixelSize: PeloraTheme.title2.pixelSize
            font.weight: Font.Medium
            Accessible.role: Accessible.Heading
        }
        Quiet {
            text: "New images and videos saved to these folders are copied into your library, with prompts recovered where the "
                + "file carries them. The originals are left where they are."
        }
        Quiet {
            Layout.topMargin: 12
            Layout.bottomMargin: 12
            visible: !folders.count
            text: "No folders yet. Add your downloads folder, or the output folder of ComfyUI or another generator."
        }
        ListView {
            id: folders

            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.minimumHeight: 120
            Layout.preferredHeight: contentHeight
            Layout.maximumHeight: Math.max(120, contentHeight)
            visible: count
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            model: pane.view.rows.length // a row stays the same, with the keyboard on it, when its folder changes
            delegate: FolderRow { }
            T.ScrollBar.vertical: PeloraScrollBar { }
        }
        RowLayout {
            spacing: 12

            PeloraButton {
                text: "Add Folder…"
                enabled: pane.view.canAdd
                onClicked: pane.view.add()
            }
            Quiet {
                horizontalAlignment: Text.AlignRight
                text: pane.view.lastImport
            }
        }
        Item { Layout.fillHeight: true }
    }

    component FolderRow: RowLayout {
        id: row

        required property int index
        readonly property var folder: pane.view.rows[index] ?? {} // WatchedFolderRow

        width: ListView.view.width - 12 // beside the scroll bar
        height: implicitHeight + 6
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
