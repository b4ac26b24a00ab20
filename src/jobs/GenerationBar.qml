import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Jobs

// The strip below a job that is shown at full size: what it makes, and what can be done with it.
RowLayout {
    id: bar

    required property Jobs view

    component Action: PeloraButton {
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
    }

    spacing: 12
    visible: generation.there

    GenerationFullViewModel {
        id: generation

        jobs: bar.view
    }
    ColumnLayout {
        Layout.fillWidth: true
        spacing: 2

        PeloraText {
            Layout.fillWidth: true
            text: generation.title
            elide: Text.ElideRight
            font: PeloraTheme.headline
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: generation.prompt
            wrapMode: Text.Wrap // or a prompt of several lines would show them all
            maximumLineCount: 1
            elide: Text.ElideRight
            color: PeloraTheme.secondary
            Tip.text: generation.prompt
        }
    }
    PeloraText {
        visible: text
        text: generation.outputLabel
        color: PeloraTheme.secondary
    }
    Action {
        visible: generation.active
        text: "Cancel Generation"
        onClicked: generation.cancel()
    }
    Action {
        visible: generation.stopped
        text: "Copy Details"
        tip: "Copy the error, model and job ID, for a support request"
        onClicked: generation.copyDetails()
    }
    Action {
        visible: generation.kept
        text: "Save Raw Result"
        tip: "Save the raw provider output without marked-area processing or another charge"
        onClicked: generation.saveRawResult()
    }
    Action {
        visible: generation.retryTitle
        text: generation.retryTitle
        onClicked: generation.retry()
    }
}
