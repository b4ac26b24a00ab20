pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// The values of a setting, in a panel that points at the item in which it stands.
Popover {
    id: list

    required property string title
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

            MenuRow {
                required property var modelData

                width: Math.max(158, implicitWidth, parent.width)
                height: 26
                text: modelData.label
                ticked: modelData.value === list.selection
                enabled: modelData.enabled
                onClicked: {
                    list.chosen(modelData.value);
                    list.close();
                }
            }
        }
    }
}
