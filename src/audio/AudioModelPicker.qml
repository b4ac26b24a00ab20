pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Picker
import Pelora.Audio

// The panel in which the user chooses the model that makes a sound. It stands in the button that opens it.
Popover {
    id: popover

    required property AudioModelPickerViewModel view

    implicitWidth: 460
    padding: 14
    onVisibleChanged: view.open = visible
    onOpened: list.takeKeyboard((parent as T.Control)?.visualFocus ? Qt.TabFocusReason : Qt.PopupFocusReason)

    contentItem: ColumnLayout {
        spacing: 10

        MenuHeading {
            leftPadding: 0
            topPadding: 0
            title: popover.view.title
        }
        PickerList {
            id: list

            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.preferredHeight: contentHeight
            title: popover.view.title
            chosen: popover.view.firstChosen
            model: popover.view.rows
            delegate: ModelPickerRow {
                onClicked: {
                    if (!available)
                        return;
                    popover.view.choose(row.id);
                    popover.close();
                }
            }
        }
        Rectangle {
            Layout.fillWidth: true
            visible: popover.view.note
            implicitHeight: 1
            color: PeloraTheme.border
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: popover.view.note
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }
}
