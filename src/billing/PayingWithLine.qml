import QtQuick
import Pelora.Ui
import Pelora.Billing

// Who pays for what a panel would make, and how much.
CreditText {
    required property PayingWithViewModel view

    plain: view.text
    font: PeloraTheme.subheadline
    color: PeloraTheme.secondary
    elide: Text.ElideRight
    Tip.text: view.tip
}
