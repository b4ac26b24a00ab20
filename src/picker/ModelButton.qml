import QtQuick
import Pelora.Ui
import Pelora.Picker

// Names the chosen models, and opens the picker.
PanelButton {
    id: button

    required property ModelControls models
    readonly property ModelButtonViewModel view: models.button
    readonly property ModelPickerViewModel picker: models.picker

    symbol: "square.stack"
    preparing: view.preparing || view.waiting
    enabled: !view.preparing
    text: view.title
    onClicked: view.press()
    onVisibleChanged: view.shown = visible
    Component.onCompleted: view.shown = visible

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
