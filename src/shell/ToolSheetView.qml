import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Shell

// What every sheet for editing clips or sounds has: its `Cancel`, its spinner and the reason of a failure.
Sheet {
    id: sheet

    required property ToolSheet tool
    property string cancelText: "Cancel"

    visible: tool.open
    padding: 20
    spacing: 14
    failure: tool.error
    closePolicy: T.Popup.NoAutoClose // Escape presses the button

    buttons: [
        Spinner {
            anchors.verticalCenter: parent?.verticalCenter
            visible: sheet.tool.busy
        },
        PeloraButton {
            text: sheet.cancelText
            shortcut: "Escape"
            enabled: !sheet.tool.busy
            onClicked: sheet.tool.cancel()
        }
    ]
}
