pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// A button that shows the current value of a setting and opens the list of its values.
PeloraButton {
    id: chip

    required property string title
    required property var choices // ChipChoice
    required property string selection

    signal chosen(string value)

    onClicked: popover.visible ? popover.close() : popover.open()

    Popover {
        id: popover

        property int reason: Qt.PopupFocusReason

        onAboutToShow: reason = chip.visualFocus ? Qt.TabFocusReason : Qt.PopupFocusReason
        onOpened: {
            const row = Math.max(0, chip.choices.findIndex(choice => choice.value === chip.selection));
            rows.itemAt(row)?.forceActiveFocus(reason);
        }

        Column {
            spacing: 1

            MenuHeading {
                topPadding: 4
                bottomPadding: 5
                title: chip.title
            }
            Repeater {
                id: rows

                model: chip.choices

                MenuRow {
                    required property var modelData

                    width: Math.max(158, implicitWidth, parent.width)
                    height: 26
                    text: modelData.label
                    ticked: modelData.value === chip.selection
                    enabled: modelData.enabled
                    onClicked: {
                        chip.chosen(modelData.value);
                        popover.close();
                    }
                }
            }
        }
    }
}
