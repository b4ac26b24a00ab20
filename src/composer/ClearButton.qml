import QtQuick
import Pelora.Ui

// Empties a composer.
PeloraButton {
    id: clear

    property bool compact: false

    implicitHeight: 28
    Accessible.name: "Clear the composer"

    // Its width follows at once, which a row's doesn't.
    contentItem: Item {
        implicitWidth: bin.width + (clear.compact ? 0 : 5 + word.implicitWidth)

        PlainBin {
            id: bin

            anchors.verticalCenter: parent.verticalCenter
            width: 11
            height: 13
            color: PeloraTheme.text
        }
        Text {
            id: word

            anchors.verticalCenter: parent.verticalCenter
            x: 16
            visible: !clear.compact
            text: "Clear"
            font: PeloraTheme.subheadline
            color: PeloraTheme.text
        }
    }
}
