import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// Warns that credits come from elsewhere.
SettingsCard {
    id: card

    required property AccountViewModel view

    Row {
        spacing: 6

        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            name: "wrench.and.screwdriver"
            size: 12
            color: PeloraTheme.warning
        }
        PeloraText {
            text: "Using another Pelora service"
            font.weight: Font.DemiBold
            color: PeloraTheme.warning
        }
    }
    SelectableText {
        width: parent.width
        text: card.view.otherService
        wrapMode: TextEdit.WrapAnywhere
        font.family: "monospace"
    }
    SettingsText { text: "Sign-in, credits and purchases here are that service's, not Pelora Studio's." }
    PeloraButton {
        visible: card.view.canUseBuiltIn
        text: "Use Pelora's Service"
        enabled: !card.view.busy
        onClicked: card.view.useBuiltIn()
    }
}
