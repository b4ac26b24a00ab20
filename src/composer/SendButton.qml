import QtQuick
import Pelora.Ui

// Sends what has been written, and says what that will cost.
PeloraButton {
    id: button

    property string cost // empty when it isn't known

    prominent: true
    height: 28
    horizontalPadding: 12

    contentItem: Row {
        spacing: 7

        PeloraText {
            anchors.verticalCenter: parent.verticalCenter
            text: button.text
            font.pixelSize: 11
            font.weight: Font.DemiBold
            color: "white"
        }
        CreditText {
            anchors.verticalCenter: parent.verticalCenter
            visible: plain
            plain: button.cost
            tint: "white"
            font.family: PeloraTheme.figures
            font.pixelSize: 11
            font.weight: Font.DemiBold
            color: "white"
            opacity: 0.85
        }
        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            name: "return"
            size: 12
            color: "white"
        }
    }
}
