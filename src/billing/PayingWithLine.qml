import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Billing

// Who pays for what a panel would make, and how much. Below it stands that the credits won't do.
ColumnLayout {
    id: line

    required property PayingWithViewModel view

    spacing: 2

    CreditText {
        Layout.fillWidth: true
        plain: line.view.text
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
        wrapMode: Text.Wrap
        Tip.text: line.view.tip
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: line.view.shortfall
        font: PeloraTheme.subheadline
        color: PeloraTheme.warning
        wrapMode: Text.Wrap
    }
}
