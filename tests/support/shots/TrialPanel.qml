import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell

// A panel as an action of an item may open it. No part of the application.
PanelPage {
    id: panel

    property ActionPanel view

    title: "What should change?"
    implicitWidth: column.implicitWidth
    implicitHeight: column.implicitHeight

    ColumnLayout {
        id: column

        spacing: 10

        PeloraText { text: panel.title }
        PeloraField {
            Layout.preferredWidth: 260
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
}
