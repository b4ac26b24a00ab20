import QtQuick
import Pelora.Ui

// Names what is chosen, and opens the panel with the rest.
PeloraButton {
    id: button

    property real mostWidth: 170 // of the name and its symbol
    property bool preparing: false

    implicitHeight: 28
    font.pixelSize: 11

    // Its width follows at once, which a row's doesn't.
    contentItem: Item {
        implicitWidth: name.width + 17

        AccentIconLabelStyle {
            id: name

            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, button.mostWidth)
            symbol: button.symbol
            text: button.text
            font: button.font
        }
        Spinner {
            anchors.verticalCenter: parent.verticalCenter
            x: name.width + 5
            visible: button.preparing
            width: 12
            height: 12
        }
        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            x: name.width + 6
            visible: !button.preparing
            name: "chevron.down"
            size: 9
            color: PeloraTheme.secondary
        }
    }
}
