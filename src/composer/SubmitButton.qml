import QtQuick
import Pelora.Ui
import Pelora.Composer

// Sends the prompt, and says what that will cost.
PeloraButton {
    id: button

    required property Composer composer
    readonly property SubmitViewModel view: composer.submit

    text: view.title
    tip: view.tip
    prominent: true
    enabled: !view.busy && !composer.references.importing
    height: 28
    horizontalPadding: 12
    Accessible.name: view.spokenTitle
    onClicked: view.press()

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
            plain: button.view.cost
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
