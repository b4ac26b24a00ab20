import QtQuick
import Pelora.Inspector

// What the user can do about a job now.
TwoColumns {
    id: actions

    required property JobInspectorViewModel view

    visible: view.active || view.stopped

    InspectorAction {
        width: actions.width
        visible: actions.view.active
        symbol: "stop.circle"
        text: "Cancel Generation"
        tip: "Stop this generation"
        onClicked: actions.view.cancel()
    }
    InspectorAction {
        visible: actions.view.retryTitle
        symbol: "arrow.clockwise"
        text: actions.view.retryTitle
        tip: "Reconnect to the saved request or result · Return"
        prominent: true
        onClicked: actions.view.retry()
    }
    InspectorAction {
        visible: actions.view.kept
        symbol: "square.and.arrow.down"
        text: "Save Raw Result"
        tip: "Save the raw provider output without marked-area processing or another charge"
        onClicked: actions.view.saveRawResult()
    }
    InspectorAction {
        visible: actions.view.editable
        symbol: "square.and.pencil"
        text: "Edit and Retry"
        tip: "Load this prompt and its settings into the composer to change them"
        onClicked: actions.view.editAndRetry()
    }
    InspectorAction {
        visible: actions.view.stopped
        symbol: "xmark"
        text: "Dismiss"
        tip: "Remove this card from the gallery. The attempt stays in History · Delete"
        onClicked: actions.view.dismiss()
    }
    InspectorAction {
        visible: actions.view.stopped
        symbol: "doc.on.doc"
        text: "Copy Details"
        tip: "Copy the error, model and job ID, for a support request"
        onClicked: actions.view.copyDetails()
    }
}
