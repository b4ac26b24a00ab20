import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Jobs

// Tells what a job shown at full size makes, and what can be done with it.
RowLayout {
    id: bar

    required property GenerationFullViewModel view

    component Action: PeloraButton {
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
    }

    spacing: 12

    ColumnLayout {
        Layout.fillWidth: true
        spacing: 3

        PeloraText {
            Layout.fillWidth: true
            text: bar.view.title
            elide: Text.ElideRight
            font: PeloraTheme.headline
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: bar.view.prompt
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
            color: PeloraTheme.secondary
            Tip.text: bar.view.prompt
        }
    }
    PeloraText {
        visible: text
        text: bar.view.outputLabel
        color: PeloraTheme.secondary
    }
    Action {
        visible: bar.view.active
        text: "Cancel Generation"
        onClicked: bar.view.cancel()
    }
    Action {
        visible: bar.view.stopped
        text: "Copy Details"
        tip: "Copy the error, model and job ID, for a support request"
        onClicked: bar.view.copyDetails()
    }
    Action {
        visible: bar.view.stopped
        enabled: bar.view.retryable
        text: "Retry"
        onClicked: bar.view.retry()
    }
}
