pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell

// Plans or computers, each with what can be done with it.
SettingsCard {
    id: card

    required property var rows
    required property bool busy
    required property string action

    signal chosen(string id)

    visible: list.count

    Repeater {
        id: list

        model: card.rows

        RowLayout {
            id: line

            required property var row // AccountRow

            width: parent.width
            spacing: 8

            Symbol {
                visible: line.row.symbol
                name: line.row.symbol
                size: 13
            }
            ColumnLayout {
                spacing: 2

                PeloraText {
                    Layout.fillWidth: true
                    text: line.row.title
                    elide: Text.ElideMiddle
                    font.weight: line.row.detail ? Font.DemiBold : Font.Normal
                }
                PeloraText {
                    Layout.fillWidth: true
                    visible: text
                    text: line.row.detail
                    wrapMode: Text.Wrap
                    color: PeloraTheme.secondary
                }
            }
            PeloraButton {
                visible: line.row.active
                text: card.action
                enabled: !card.busy
                Accessible.description: line.row.title
                onClicked: card.chosen(line.row.id)
            }
        }
    }
}
