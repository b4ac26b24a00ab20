import QtQuick
import Pelora.Ui
import Pelora.Billing

// The credits that can be spent now. It takes no room while nobody is signed in.
PlainButton {
    id: badge

    required property CreditBalanceViewModel view

    visible: view.balance
    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: 24
    horizontalPadding: 9
    reach: 0
    lit: false
    symbol: "c.circle.fill"
    text: view.balance
    font: PeloraTheme.tabular(PeloraTheme.subheadline)
    color: PeloraTheme.funds
    tip: view.tip
    Accessible.name: view.spoken
    onClicked: view.open()

    background: Rectangle {
        radius: height / 2
        color: Qt.alpha(PeloraTheme.funds, badge.hovered ? 0.2 : 0.13)
        border.color: Qt.alpha(PeloraTheme.funds, 0.45)
    }
}
