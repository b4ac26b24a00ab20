pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui

// The values of a setting, in a panel that points at the item in which it stands.
Popover {
    id: list

    required title
    required property var choices // ChipChoice
    required property string selection
    property int reason: Qt.PopupFocusReason

    signal chosen(string value)

    onAboutToShow: reason = (parent as T.Control)?.visualFocus ? Qt.TabFocusReason : Qt.PopupFocusReason
    onOpened: {
        const row = Math.max(0, choices.findIndex(choice => choice.value === selection));
        rows.itemAt(row)?.forceActiveFocus(reason);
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
                    radius: 4
                    color: hover.inside || row.visualFocus ? PeloraTheme.selection : "transparent"
                }

                QuietHover { id: hover }
            }
        }
    }
}
