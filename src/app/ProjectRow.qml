import QtQuick
import Pelora.App

// A project of the sidebar.
SidebarRow {
    id: row

    required property SidebarView view
    required property string location
    required property string name
    required property int itemCount

    signal menuAsked

    symbol: "folder"
    text: name
    count: itemCount
    selected: location === view.selected

    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton
        onClicked: row.menuAsked()
    }
}
