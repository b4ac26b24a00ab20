pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery

// Narrows the gallery. Every choice takes effect at once.
Item {
    id: panel

    required property FilterViewModel view

    signal closed

    implicitHeight: rows.implicitHeight + 20

    Column {
        id: rows

        x: 14
        y: 10
        width: parent.width - 28
        spacing: 5

        RowLayout {
            width: parent.width
            height: implicitHeight + 3
            spacing: 12

            Text {
                text: "Filters"
                font.pixelSize: 11
                font.weight: Font.Medium
                color: PeloraTheme.text
            }
            PeloraCheckbox {
                text: "Favorites"
                font: PeloraTheme.subheadline
                checked: panel.view.favoritesOnly
                onToggled: panel.view.favoritesOnly = checked
            }
            Item { Layout.fillWidth: true }
            PlainButton {
                text: "Reset"
                font: PeloraTheme.subheadline
                color: PeloraTheme.rose
                onClicked: panel.view.reset()
            }
            SymbolButton {
                Layout.margins: -6
                symbol: "xmark"
                size: 11
                tip: "Close filters"
                onClicked: panel.closed()
            }
        }
        Repeater {
            model: panel.view.rows

            Row {
                id: row

                required property int index
                required property var modelData // FilterChips
                readonly property string selection: panel.view.selections[index]

                spacing: 8

                Text {
                    width: 66
                    height: 25
                    verticalAlignment: Text.AlignVCenter
                    text: row.modelData.title
                    font: PeloraTheme.subheadline
                    color: PeloraTheme.secondary
                }
                Row {
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 3

                    Repeater {
                        model: row.modelData.choices

                        OptionButton {
                            id: chip

                            required property int index
                            required property var modelData // ChipChoice

                            implicitWidth: Math.ceil(implicitContentWidth) + 16
                            implicitHeight: 23
                            text: modelData.label
                            checked: modelData.value === row.selection
                            Accessible.name: row.modelData.title + ": " + text
                            Tip.text: text
                            onClicked: panel.view.choose(row.index, modelData.value)

                            contentItem: Text {
                                horizontalAlignment: Text.AlignHCenter
                                verticalAlignment: Text.AlignVCenter
                                text: chip.text
                                font.pixelSize: 11
                                font.weight: chip.checked ? Font.Medium : Font.Normal
                                color: chip.checked && chip.index ? PeloraTheme.rose : PeloraTheme.text
                            }
                            background: Rectangle {
                                radius: 4
                                color: !chip.checked ? Qt.alpha(PeloraTheme.text, hover.inside ? 0.07 : 0)
                                    : chip.index ? PeloraTheme.selection : Qt.alpha(PeloraTheme.border, 0.45)

                                FocusRing {
                                    anchors.margins: -1
                                    visible: chip.activeFocus
                                }
                            }

                            QuietHover { id: hover }
                        }
                    }
                }
            }
        }
    }
}
