import QtQuick
import Pelora.Ui
import Pelora.History

// What can be done with a generation. In a narrow window the buttons take several lines.
Flow {
    id: actions

    required property HistoryViewModel view
    required property historyEntry entry

    spacing: 8
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    PlainButton {
        height: PeloraButtonStyle.height
        reach: 2
        text: "Request Details"
        symbol: actions.entry.open ? "chevron.down" : "chevron.right"
        symbolColor: PeloraTheme.secondary
        onClicked: actions.view.toggleDetails(actions.entry.id)
    }
    PeloraButton {
        id: copy

        width: Math.max(implicitWidth, leftPadding + usual.implicitWidth + rightPadding)
        visible: actions.entry.hasPrompt
        text: actions.entry.copied ? "Copied" : "Copy Prompt"
        symbol: actions.entry.copied ? "checkmark" : "doc.on.doc"
        tip: "Copy this prompt to the clipboard"
        onClicked: actions.view.copyPrompt(actions.entry.id)

        // It stays as wide, or the other buttons would move from under the pointer.
        AccentIconLabelStyle {
            id: usual

            opacity: 0
            symbol: "doc.on.doc"
            text: "Copy Prompt"
            font: copy.font
        }
    }
    PeloraButton {
        visible: actions.entry.compared
        text: "Contact Sheet"
        onClicked: actions.view.openComparison(actions.entry.id)
    }
    PeloraButton {
        visible: actions.entry.outputs.length > 0
        text: "Show Output"
        onClicked: actions.view.openOutput(actions.entry.outputs[0].id)
    }
    PeloraButton {
        visible: actions.entry.active
        text: "Cancel"
        onClicked: actions.view.cancel(actions.entry.id)
    }
    PeloraButton {
        visible: actions.entry.retryTitle
        text: actions.entry.retryTitle
        onClicked: actions.view.retry(actions.entry.id)
    }
    PeloraButton {
        visible: actions.entry.kept
        text: "Save Raw Result"
        tip: "Save the raw provider output without marked-area processing or another charge"
        onClicked: actions.view.saveRawResult(actions.entry.id)
    }
}
