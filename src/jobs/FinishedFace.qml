import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs

// The card of a job that ended without this output.
Item {
    id: face

    required property JobCardViewModel view
    required property bool tabbable
    required property bool dismissable
    readonly property var jobID: view.jobID
    readonly property bool roomy: height >= 240
    property JobDetails details: null // while they are open

    function closeDetails() {
        details?.close();
    }
    function toggleDetails() {
        if (details)
            return details.close();
        details = popover.createObject(why, { view: view, dismissable: dismissable }) as JobDetails;
        details.open();
    }

    component Action: PlainButton {
        required property bool tabbable

        font: PeloraTheme.subheadline
        color: PeloraTheme.rose
        focusPolicy: tabbable || activeFocus ? Qt.TabFocus : Qt.NoFocus
    }

    onVisibleChanged: closeDetails()
    onJobIDChanged: closeDetails()

    JobCardButton {
        id: why

        x: 7
        y: 7
        symbol: "exclamationmark.circle"
        symbolColor: PeloraTheme.warning
        tip: "Show what went wrong"
        tabbable: face.tabbable
        onClicked: face.toggleDetails()
    }
    JobCardButton {
        x: parent.width - width - 7
        y: 7
        visible: face.dismissable
        symbol: "xmark"
        symbolColor: PeloraTheme.secondary
        tip: "Remove this card. The attempt stays in History."
        tabbable: face.tabbable
        Accessible.name: "Dismiss failed generation"
        onClicked: face.view.dismiss()
    }
    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 14
        anchors.topMargin: face.roomy ? 40 : 35
        spacing: face.roomy ? 10 : 5

        Item {
            Layout.fillWidth: true
            Layout.fillHeight: true

            Item {
                anchors.fill: parent
                visible: height >= 44

                CachedPicture {
                    id: reference

                    anchors.fill: parent
                    url: face.view.referenceThumbnail
                    fill: CachedPicture.Fitted
                    opacity: 0.35
                    layer.enabled: drawn
                    layer.effect: Toned { saturation: 0 }
                }
                Symbol {
                    anchors.centerIn: parent
                    visible: reference.missing
                    name: face.view.symbol
                    size: 30
                    color: Qt.alpha(PeloraTheme.secondary, 0.45)
                }
                Rectangle {
                    anchors.centerIn: parent
                    anchors.horizontalCenterOffset: 16
                    anchors.verticalCenterOffset: 13
                    width: 16
                    height: 16
                    radius: 8
                    color: PeloraTheme.mix(PeloraTheme.elevated, PeloraTheme.warning, 0.9)

                    Symbol {
                        anchors.centerIn: parent
                        name: "xmark"
                        size: 7
                        bold: true
                        color: "white"
                    }
                }
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: face.view.title
            elide: Text.ElideRight
            font.weight: Font.Medium
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: face.view.quotedPrompt
            elide: Text.ElideRight
            font.italic: true
            color: PeloraTheme.secondary
        }
        PeloraText {
            Layout.fillWidth: true
            text: face.view.problem
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
            color: PeloraTheme.warning
        }
        RowLayout {
            PeloraText {
                Layout.fillWidth: true
                visible: !raw.visible
                text: face.view.statusWord
                font.pixelSize: 11
                color: PeloraTheme.secondary
            }
            // A small card has it only in its details.
            Action {
                id: raw

                visible: face.view.kept && implicitWidth + again.implicitWidth + 8 <= face.width - 28
                text: "Save Raw Result"
                tabbable: face.tabbable
                onClicked: face.view.saveRawResult()
            }
            Item {
                Layout.fillWidth: true
                visible: raw.visible
            }
            Action {
                id: again

                visible: text
                text: face.view.retryTitle
                tabbable: face.tabbable
                onClicked: face.view.retry()
            }
        }
    }
    Component {
        id: popover

        JobDetails { onClosed: destroy() }
    }
}
