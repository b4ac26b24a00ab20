pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Gallery

// The buttons that make something new for a page of cards.
Row {
    id: makers

    required property CardBrowser view
    property bool alone: false // nothing else is on the page

    spacing: 8

    Repeater {
        model: makers.view.makers

        PeloraButton {
            required property var modelData // Choice
            required property int index

            symbol: modelData.symbol
            text: modelData.title
            tip: makers.alone ? modelData.tip : ""
            prominent: makers.alone && index === makers.view.makers.length - 1
            onClicked: modelData.choose()
        }
    }
}
