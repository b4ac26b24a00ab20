import QtQuick
import Pelora.Ui
import Pelora.Billing

// Names who pays, and lets the user switch.
DropdownButton {
    required property PayWithViewModel view

    visible: view.offered
    symbol: view.symbol
    text: view.title
    tip: view.tip
    onOpening: choices = view.menu()
}
