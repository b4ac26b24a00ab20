pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Gallery

// Every filter in force, each with a way to drop it.
Rectangle {
    id: bar

    required property FilterViewModel view

    implicitHeight: 42
    color: PeloraTheme.window

    RowLayout {
        anchors.fill: parent
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        spacing: 8

        Text {
            text: "Active:"
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
        SidewaysFlickable {
            Layout.fillWidth: true
            Layout.preferredHeight: 30
            contentWidth: chips.width

            Row {
                id: chips

                height: parent.height
                spacing: 6

                Repeater {
                    model: bar.view.active

                    T.AbstractButton {
                        id: chip

                        required property var modelData // Choice

                        anchors.verticalCenter: parent?.verticalCenter
                        implicitWidth: Math.min(260, Math.ceil(implicitContentWidth) + 14)
                        implicitHeight: 24
                        horizontalPadding: 7
                        text: modelData.title
                        opacity: down ? 0.6 : 1
                        focusPolicy: Qt.TabFocus
                        Accessible.name: "Remove " + text + " filter"
                        Tip.text: "Remove " + text
                        onClicked: modelData.choose()

                        contentItem: RowLayout {
                            spacing: 6

                            Text {
                                Layout.fillWidth: true
                                text: chip.text
                                textFormat: Text.PlainText
                                elide: Text.ElideMiddle
                                font: PeloraTheme.subheadline
                                color: PeloraTheme.text
                            }
                            Symbol {
                                name: "xmark"
                                size: 9
                                bold: true
                                color: hover.inside ? PeloraTheme.rose : PeloraTheme.text
                            }
                        }
                        background: Rectangle {
                            radius: 4
                            color: PeloraTheme.selection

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
        PlainButton {
            text: "Clear All"
            font: PeloraTheme.subheadline
            color: PeloraTheme.rose
            onClicked: bar.view.clearAll()
        }
    }
}
