import QtQuick
import Pelora.Ui
import Pelora.Picker

// Names the chosen models, and opens the picker.
PeloraButton {
    id: button

    required property ModelControls models
    readonly property ModelButtonViewModel view: models.button
    readonly property ModelPickerViewModel picker: models.picker

    implicitHeight: 28
    font.pixelSize: 11
    enabled: !view.preparing
    text: view.title
    onClicked: view.press()
    onVisibleChanged: view.shown = visible
    Component.onCompleted: view.shown = visible

    contentItem: Row {
        spacing: 5

        AccentIconLabelStyle {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, 170)
            symbol: "square.stack"
            text: button.text
            font: button.font
        }
        Spinner {
            anchors.verticalCenter: parent.verticalCenter
            visible: button.view.preparing
            width: 12
            height: 12
        }
        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            visible: !button.view.preparing
            name: "chevron.down"
            size: 9
            color: PeloraTheme.secondary
        }
    }

    Popover {
        id: popover

        implicitWidth: 460
        padding: 14
        visible: button.picker.open
        onOpened: panel.takeKeyboard(button.visualFocus ? Qt.TabFocusReason : Qt.PopupFocusReason)
        onClosed: button.picker.open = false

        contentItem: ModelPicker {
            id: panel

            view: button.picker
            onBrowse: {
                button.picker.open = false;
                button.models.browser.open = true;
            }
        }
    }
    ModelBrowser { view: button.models.browser }
}
