import Pelora.Ui
import Pelora.App

// Leads from an item shown full size to where it was opened.
PlainButton {
    required property CentralViewModel view

    visible: view.fullSize
    symbol: "chevron.left"
    text: view.returnTitle
    tip: "Return · Escape"
    color: PeloraTheme.rose
    onClicked: view.close()
}
