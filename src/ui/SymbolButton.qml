import QtQuick
import Pelora.Ui

// A button that is only a symbol, named by its `tip`. It takes clicks on 28 by 28 points; give a smaller `side` where there is
// no room for that.
PlainButton {
    id: button

    property real size: 13 // of the symbol
    property real side: 28

    implicitWidth: side
    implicitHeight: side
    reach: 0

    contentItem: Symbol {
        name: button.symbol
        size: button.size
        color: button.symbolColor
    }
}
