import QtQuick
import Pelora.Ui
import Pelora.Gallery

// The order of the gallery.
PlainButton {
    id: button

    required property FilterViewModel view

    symbol: "arrow.up.arrow.down"
    text: view.sorted ? view.sortTitle : "Sort"
    color: view.sorted ? PeloraTheme.rose : PeloraTheme.secondary
    tip: "Order of the gallery: " + view.sortTitle
    Accessible.name: "Sort, " + view.sortTitle
    onClicked: menu.visible ? menu.close() : menu.openUnder(button, view.sorts())

    ChoiceMenu { id: menu }
}
