import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Upkeep
import Pelora.App

// Stands above a library that the system will remove.
Rectangle {
    id: banner

    required property WorkspaceChooserViewModel chooser
    required property BackupViewModel backup

    implicitHeight: row.implicitHeight + 15
    color: Qt.alpha(PeloraTheme.warning, 0.12)
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    RowLayout {
        id: row

        x: 16
        y: 7
        width: parent.width - 32
        spacing: 10

        Symbol {
            name: "exclamationmark.triangle.fill"
            color: PeloraTheme.warning
        }
        PeloraText {
            Layout.fillWidth: true
            text: "This workspace is in a temporary folder that the system clears on its own. Move your work somewhere permanent."
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.text
        }
        PeloraButton {
            text: "Back Up…"
            tip: "Save a copy of this workspace somewhere permanent"
            onClicked: banner.backup.backUpPanel()
        }
        PeloraButton {
            text: "Open Another…"
            tip: "Open or create a workspace in a permanent folder"
            enabled: banner.chooser.canSwitch
            onClicked: banner.chooser.chooseWorkspace()
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: PeloraTheme.border
    }
}
