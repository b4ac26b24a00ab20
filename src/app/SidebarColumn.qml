import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.App

// The left column of the library window.
Rectangle {
    id: column

    required property RootViewModel root

    color: PeloraTheme.sidebar

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        Item {
            Layout.fillWidth: true
            implicitHeight: 46

            WindowTitleBar { }
            SymbolButton {
                anchors.right: parent.right
                anchors.rightMargin: 10
                anchors.verticalCenter: parent.verticalCenter
                symbol: "sidebar.left"
                tip: "Hide sidebar"
                onClicked: column.root.navigation.sidebarVisible = false
            }
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: PeloraTheme.border
        }
        SidebarView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            view: column.root.sidebar
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: PeloraTheme.border
        }
        WorkspaceFooter {
            Layout.fillWidth: true
            chooser: column.root.chooser
            commands: column.root.commands
        }
    }
}
