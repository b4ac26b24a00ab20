pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Picker
import Pelora.Audio

// The panel in which the user chooses a voice. It stands in the button that opens it.
Popover {
    id: popover

    required property VoicePickerViewModel view

    implicitWidth: 460
    padding: 14
    onAboutToShow: view.showChosen()
    onOpened: list.takeKeyboard((parent as T.Control)?.visualFocus ? Qt.TabFocusReason : Qt.PopupFocusReason)

    contentItem: ColumnLayout {
        spacing: 10

        RowLayout {
            MenuHeading {
                Layout.fillWidth: true
                leftPadding: 0
                topPadding: 0
                bottomPadding: 0
                title: "Voice"
            }
            PeloraText {
                text: popover.view.modelName
                font: PeloraTheme.callout
                color: PeloraTheme.secondary
            }
        }
        SegmentedPicker {
            title: "Voices"
            choices: popover.view.tabs
            selection: popover.view.tab
            onChosen: value => {
                popover.view.tab = value;
                list.showChosen();
            }
        }
        PickerList {
            id: list

            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.preferredHeight: 340
            title: "Voices"
            chosen: popover.view.firstChosen
            model: popover.view.rows
            delegate: VoiceRow {
                onClicked: {
                    popover.view.choose(row.id);
                    popover.close();
                }
            }
        }
    }
}
