import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// What can be done with the item in the library.
RowLayout {
    id: line

    required property Inspector inspector
    readonly property FileFactsViewModel view: inspector.file

    Layout.fillWidth: true
    spacing: 6
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    PeloraButton {
        symbol: "square.and.arrow.up"
        text: "Export…"
        enabled: line.view.exportable
        onClicked: line.view.exportItem()
    }
    DropdownButton {
        visible: !line.view.trashed
        symbol: "folder"
        text: "Move…"
        tip: "Move to another project"
        onOpening: choices = line.view.places()
    }
    PeloraButton {
        visible: line.view.trashed
        text: "Restore from Trash"
        onClicked: line.view.restore()
    }
    Item { Layout.fillWidth: true }
    SymbolButton {
        visible: !line.view.trashed
        symbol: "trash"
        symbolColor: PeloraTheme.secondary
        tip: "Move to Trash"
        onClicked: line.view.askTrash()
    }
}
