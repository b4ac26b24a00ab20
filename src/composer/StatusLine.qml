import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// How the last request, command or import went.
RowLayout {
    id: line

    required property ComposerBarViewModel view
    readonly property color color: view.isError ? PeloraTheme.warning : PeloraTheme.secondary

    spacing: 7

    Symbol {
        name: line.view.isError ? "exclamationmark.circle" : "checkmark.circle"
        color: line.color
    }
    SelectableText {
        Layout.fillWidth: true
        text: line.view.message
        color: line.color
    }
    SymbolButton {
        side: 20
        size: 10
        symbol: "xmark"
        symbolColor: line.color
        tip: "Dismiss message"
        onClicked: line.view.dismissMessage()
    }
}
