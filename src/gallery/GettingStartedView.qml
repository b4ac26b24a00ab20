pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery

// The first steps, side by side, or below each other where there is less room.
FittedFlickable {
    id: panel

    required property GettingStarted view

    Item {
        implicitWidth: column.implicitWidth + 48
        implicitHeight: column.implicitHeight + 48

        ColumnLayout {
            id: column

            anchors.centerIn: parent
            spacing: 18

            ColumnLayout {
                Layout.alignment: Qt.AlignHCenter
                spacing: 6

                PeloraText {
                    Layout.alignment: Qt.AlignHCenter
                    text: "Welcome to Pelora Studio"
                    font.pixelSize: 20
                    font.weight: Font.Medium
                }
                PeloraText {
                    Layout.alignment: Qt.AlignHCenter
                    text: "Start with what you already have, or make something new."
                    font: PeloraTheme.callout
                    color: PeloraTheme.secondary
                }
            }
            GridLayout {
                Layout.alignment: Qt.AlignHCenter
                PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
                columns: Math.max(1, Math.floor((panel.width - 48 + 12) / (210 + 12)))
                rowSpacing: 12
                columnSpacing: 12

                Repeater {
                    model: panel.view.cards.length // a card stays, with the keyboard on it, when the payer changes

                    Rectangle {
                        id: card

                        required property int index
                        readonly property var shown: panel.view.cards[index] // GettingStartedCard

                        Layout.fillHeight: true
                        implicitWidth: Math.min(210, panel.width - 24)
                        implicitHeight: Math.max(170, content.implicitHeight + 28)
                        radius: 6
                        color: PeloraTheme.elevated
                        border.color: PeloraTheme.border

                        ColumnLayout {
                            id: content

                            anchors.fill: parent
                            anchors.margins: 14
                            spacing: 8

                            Symbol {
                                name: card.shown.symbol
                                size: 17
                                color: PeloraTheme.rose
                            }
                            PeloraText {
                                text: card.shown.title
                                font.pixelSize: 13
                                font.weight: Font.Medium
                            }
                            PeloraText {
                                Layout.fillWidth: true
                                text: card.shown.text
                                wrapMode: Text.Wrap
                                font: PeloraTheme.callout
                                color: PeloraTheme.secondary
                            }
                            Item {
                                Layout.fillHeight: true
                                Layout.minimumHeight: 4
                            }
                            PeloraButton {
                                text: card.shown.action.title
                                prominent: card.shown.prominent
                                onClicked: card.shown.action.choose()
                            }
                        }
                    }
                }
            }
        }
    }
}
