import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Jobs

// Why a job didn't finish, and what it has cost.
Popover {
    id: details

    required property JobCardViewModel view
    required property bool dismissable
    property bool closing: false

    // While it fades, its card may already stand for another job.
    function closeAnd(action) {
        if (closing)
            return;
        close();
        action();
    }

    component Note: PeloraText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }

    title: "This generation did not finish"
    implicitWidth: Math.max(320, buttons.implicitWidth + leftPadding + rightPadding)
    padding: 14
    edge: Qt.BottomEdge
    onAboutToHide: closing = true

    ColumnLayout {
        spacing: 10

        PeloraText {
            text: details.title
            font: PeloraTheme.headline
        }
        SelectableText {
            Layout.fillWidth: true
            text: details.view.problem
        }
        ColumnLayout {
            visible: details.view.origin
            spacing: 4

            Note { text: details.view.origin }
            FittedFlickable {
                Layout.fillWidth: true
                Layout.maximumHeight: 96
                visible: details.view.prompt

                SelectableText {
                    rightPadding: 8
                    text: details.view.prompt
                    color: PeloraTheme.secondary
                }
            }
        }
        Note { text: details.view.billingNote }
        RowLayout {
            id: buttons

            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            spacing: 8

            PeloraButton {
                text: "Copy Details"
                onClicked: details.view.copyDetails()
            }
            Item { Layout.fillWidth: true }
            PeloraButton {
                visible: details.dismissable
                text: "Dismiss"
                onClicked: details.closeAnd(details.view.dismiss)
            }
            PeloraButton {
                visible: details.view.kept
                text: "Save Raw Result"
                onClicked: details.closeAnd(details.view.saveRawResult)
            }
            PeloraButton {
                visible: text
                text: details.view.retryTitle
                prominent: true
                onClicked: details.closeAnd(details.view.retry)
            }
        }
    }
}
