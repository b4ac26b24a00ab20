import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Reports

// Asks how items are exported and where to, and tells where they are.
Sheet {
    id: sheet

    required property ExportViewModel view
    readonly property bool done: view.result

    title: view.title
    visible: view.open
    failure: view.error
    implicitWidth: 440
    padding: 20
    spacing: 14
    closePolicy: T.Popup.NoAutoClose // Escape presses the button

    leadingButtons: [
        PeloraButton {
            visible: !sheet.done
            text: sheet.view.busy ? "Cancel Export" : "Cancel"
            shortcut: "Escape"
            onClicked: sheet.view.cancel()
        },
        PeloraButton {
            visible: sheet.done
            text: "Reveal in Files"
            onClicked: sheet.view.reveal()
        }
    ]
    buttons: [
        Column {
            anchors.verticalCenter: parent?.verticalCenter
            visible: sheet.view.busy
            spacing: 5

            PeloraText {
                text: sheet.view.progressText
                font: PeloraTheme.tabular(PeloraTheme.callout)
            }
            PeloraProgressBar {
                width: 170
                value: sheet.view.progress
                Accessible.name: "Export progress"
            }
        },
        PeloraButton {
            visible: !sheet.done
            enabled: sheet.view.ready
            text: "Export"
            prominent: true
            shortcut: "Return"
            onClicked: sheet.view.startExport()
        },
        PeloraButton {
            visible: sheet.done
            text: "Done"
            prominent: true
            shortcut: "Return"
            onClicked: sheet.view.cancel()
        }
    ]

    ColumnLayout {
        spacing: 12

        ColumnLayout {
            visible: sheet.done
            spacing: 6

            AccentIconLabelStyle {
                symbol: "checkmark.circle"
                text: "Export complete"
                color: PeloraTheme.rose
                Accessible.role: Accessible.Notification
                Accessible.name: text
            }
            SelectableText {
                Layout.fillWidth: true
                text: sheet.view.result
                wrapMode: TextEdit.WrapAnywhere
            }
        }
        ExportForm {
            visible: !sheet.done
            enabled: !sheet.view.busy
            view: sheet.view
        }
    }
}
