import QtQuick
import Pelora.Ui
import Pelora.Upkeep

// Stands before the library while it is copied, since nothing in it may change meanwhile.
Alert {
    id: sheet

    required property BackupViewModel panel

    title: "Backing up your workspace…"
    message: "You can go on working as soon as the copy is complete."
    visible: panel.busy
    closePolicy: Alert.NoAutoClose
    fields: PeloraProgressBar {
        indeterminate: sheet.panel.progress === 0
        value: sheet.panel.progress
        Accessible.name: "Backup progress"
    }

    PeloraButton {
        text: "Cancel"
        onClicked: sheet.panel.cancel()
    }
}
