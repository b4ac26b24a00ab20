import QtQuick
import Pelora.Shell
import Pelora.App

// A project of the sidebar. Files dropped on it go there.
SidebarRow {
    id: row

    required property SidebarViewModel view
    required property string location
    required property string name
    required property int itemCount

    signal menuAsked

    symbol: targeted ? "folder.fill" : "folder"
    text: name
    count: itemCount
    selected: location === view.selected
    opensByReturn: !selected
    targeted: drop.containsDrag
    onReturned: view.renameProject()

    FileDropArea {
        id: drop

        onReceived: files => row.view.receive(files, row.location)
    }
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton
        onClicked: row.menuAsked()
    }
}
