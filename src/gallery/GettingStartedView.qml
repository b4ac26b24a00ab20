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
                    model: panel.view.cards

                    Rectangle {
                        id: card

                        required property var modelData

                        Layout.fillHeight: true
                        implicitWidth: 210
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
                                name: card.modelData.symbol
                                size: 17
                                color: PeloraTheme.rose
                            }
                            PeloraText {
                                text: card.modelData.title
                                font.pixelSize: 13
                                font.weight: Font.Medium
                            }
                            PeloraText {
                                Layout.fillWidth: true
                                text: card.modelData.text
                                wrapMode: Text.Wrap
                                font: PeloraTheme.callout
                                color: PeloraTheme.secondary
                            }
                            Item {
                                Layout.fillHeight: true
                                Layout.minimumHeight: 4
                            }
                            PeloraButton {
                                text: card.modelData.action.title
                                prominent: card.modelData.prominent
                                onClicked: card.modelData.action.choose()
                            }
                        }
                    }
                }
            }
        }
    }
}
