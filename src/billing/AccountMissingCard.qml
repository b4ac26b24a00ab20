import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// Stands for the account while it isn't known: the gateway is out of reach, or the keyring is locked.
SettingsCard {
    id: card

    required property AccountViewModel view
    readonly property bool locked: view.face === AccountViewModel.Locked

    PeloraText {
        text: card.locked ? "Your sign-in is in the keyring" : "Signed in"
        font.pixelSize: PeloraTheme.title3.pixelSize
        font.weight: Font.DemiBold
        Accessible.role: Accessible.Heading
    }
    SettingsText {
        text: card.locked ? "Unlock the keyring to see your account and use your credits."
            : "Your credits will appear once the Pelora service can be reached."
    }
    Row {
        spacing: 8

        PeloraButton {
            text: "Try Again"
            enabled: !card.view.busy
            onClicked: card.view.refresh()
        }
        PeloraButton {
            visible: !card.locked
            text: "Sign Out"
            enabled: !card.view.busy
            onClicked: card.view.signOut()
        }
    }
}
