import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// A button of the inspector. Two of them share a row of a `TwoColumns`.
PeloraButton {
    id: button

    property bool opensMenu: false

    width: (parent as TwoColumns)?.half ?? 0
    implicitHeight: 30
    horizontalPadding: 8
    font.pixelSize: 11

    contentItem: RowLayout {
        spacing: 6

        Symbol {
            Layout.preferredWidth: 14
            name: button.symbol
            size: 12
            color: button.prominent ? "white" : button.tint
        }
        Text {
            Layout.fillWidth: true
            text: button.text
            textFormat: Text.PlainText
            elide: Text.ElideRight
            font: button.font
            color: button.prominent ? "white" : PeloraTheme.text
        }
        Symbol {
            visible: button.opensMenu
            name: "chevron.down"
            size: 8
            color: PeloraTheme.secondary
        }
    }
}
