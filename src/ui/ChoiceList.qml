pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// The values of a setting, in a panel that points at the item in which it stands.
Popover {
    id: list

    required title
    required property var choices // ChipChoice
    required property string selection
    property bool byKey: false // it was opened

    signal chosen(string value)

    onAboutToShow: byKey = Keyboard.pressedLast()
    onOpened: {
        const row = Math.max(0, choices.findIndex(choice => choice.value === selection));
        rows.itemAt(row)?.forceActiveFocus(byKey ? Qt.TabFocusReason : Qt.PopupFocusReason);
    }

    Column {
        spacing: 1

        MenuHeading {
            topPadding: 4
            bottomPadding: 5
            title: list.title
        }
        Repeater {
            id: rows

            model: list.choices

            OptionButton {
                id: row

                required property var modelData

                width: Math.max(158, implicitWidth, parent.width)
                height: 26
                implicitWidth: leftPadding + implicitContentWidth + rightPadding
                horizontalPadding: 8
                font: PeloraTheme.callout
                opacity: enabled ? 1 : 0.45
                text: modelData.label
                checked: modelData.value === list.selection
                enabled: modelData.enabled
                onClicked: {
                    list.chosen(modelData.value);
                    list.close();
                }

                contentItem: RowLayout {
                    spacing: 7

                    Symbol {
                        opacity: row.checked ? 1 : 0
                        name: "checkmark"
                        size: 10
                        bold: true
                        color: PeloraTheme.rose
                    }
                    Text {
                        Layout.fillWidth: true
                        Layout.rightMargin: 8
                        text: row.text
                        textFormat: Text.PlainText
                        elide: Text.ElideRight
                        font: row.font
                        color: PeloraTheme.text
                    }
                }
                background: Rectangle {
                    readonly property bool lit: hover.inside || row.visualFocus || row.activeFocus && list.byKey

                    radius: 4
                    color: lit ? PeloraTheme.selection : "transparent"
                }

                QuietHover { id: hover }
            }
        }
    }
}
