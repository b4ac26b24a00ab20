pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// How the last request, command or import went, and what can be done about it.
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
    Repeater {
        model: line.view.repairs.length

        PlainButton {
            required property int index

            text: line.view.repairs[index]?.title ?? ""
            color: PeloraTheme.rose
            onClicked: line.view.repairs[index].choose()
        }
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
