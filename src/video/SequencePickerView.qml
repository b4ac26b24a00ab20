import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Gallery
import Pelora.Video

// The sheet in which items of the library are picked for a sequence or a storyboard.
Sheet {
    id: sheet

    required property SequencePicker view

    visible: view.open
    implicitWidth: 580
    padding: 20
    spacing: 12
    title: view.title
    message: view.message
    closePolicy: T.Popup.NoAutoClose // Escape presses the button
    onClosed: view.faded()
    leadingButtons: PeloraText {
        anchors.verticalCenter: parent?.verticalCenter
        text: sheet.view.status
        color: PeloraTheme.secondary
    }
    buttons: [
        PeloraButton {
            text: "Cancel"
            shortcut: "Escape"
            onClicked: sheet.view.cancel()
        },
        PeloraButton {
            text: sheet.view.actionTitle
            prominent: true
            shortcut: "Return"
            enabled: sheet.view.canAdd
            onClicked: sheet.view.add()
        }
    ]

    ItemPickerView { picker: sheet.view }
}
