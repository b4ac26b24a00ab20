import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell

// A panel as an action of an item may open it. No part of the application.
ColumnLayout {
    id: panel

    property ActionPanel view

    spacing: 10

    PeloraText { text: "What should change?" }
    PeloraField {
        Layout.preferredWidth: 260
        focus: true
        placeholderText: "Warmer light"
    }
    PeloraText {
        visible: text
        text: panel.view.error
        color: PeloraTheme.destructive
    }
    PeloraButton {
        Layout.alignment: Qt.AlignRight
        text: "Done"
        onClicked: panel.view.close()
    }
}
