import QtQuick
import Pelora.Ui
import Pelora.Upkeep

// Stands before the library while it is copied, since nothing in it may change meanwhile.
Alert {
    id: sheet

    required property BackupViewModel view

    title: "Backing up your workspace…"
    message: "You can go on working as soon as the copy is complete."
    visible: view.busy
    closePolicy: Alert.NoAutoClose
    fields: PeloraProgressBar {
        indeterminate: sheet.view.progress === 0
        value: sheet.view.progress
        Accessible.name: "Backup progress"
    }

    PeloraButton {
        text: "Cancel"
        onClicked: sheet.view.cancel()
    }
}
