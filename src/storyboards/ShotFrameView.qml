pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs
import Pelora.Storyboards

// The still or the clip of a shot, and the button that makes it.
Column {
    id: frame

    required property ShotRowsViewModel view
    required property shotFrame part
    required property int position // of the shot
    required property string name // for assistive technology

    spacing: 8

    Rectangle {
        width: parent.width
        height: 110
        radius: 4
        color: PeloraTheme.sidebar

        PlainButton {
            anchors.fill: parent
            visible: !frame.part.busy
            enabled: frame.part.made
            opacity: 1
            reach: 0
            Accessible.name: frame.name
            onClicked: frame.view.show(frame.part)

            contentItem: AssetThumbnail {
                type: frame.part.type
                url: frame.part.picture
                fit: true
                clear: true
            }
        }
        Repeater {
            model: frame.part.busy ? 1 : 0 // there only while it is needed

            Item {
                anchors.fill: parent
                Tip.text: job.problem

                JobCardViewModel {
                    id: job

                    jobs: frame.view.jobs
                    jobID: frame.part.job
                }
                GeneratingBackdrop {
                    anchors.fill: parent
                    seed: frame.position
                }
                GeneratingSparkle { anchors.centerIn: parent }
                GeneratingBar {
                    x: 8
                    y: parent.height - height - 6
                    width: parent.width - 16
                }
                Rectangle {
                    anchors.centerIn: cancel
                    width: 21
                    height: 21
                    radius: 10.5
                    color: Qt.rgba(0, 0, 0, cancel.lit ? 0.7 : 0.45)
                }
                JobCardButton {
                    id: cancel

                    x: parent.width - width - 2
                    y: 2
                    symbol: "xmark"
                    size: 10
                    symbolColor: "white"
                    tip: "Cancel"
                    onClicked: job.cancel()
                }
            }
        }
    }
    RowLayout {
        width: parent.width
        spacing: 8

        PayingButton {
            text: frame.part.button
            enabled: frame.part.ready
            tip: lit || ringed ? frame.view.price(frame.part) : ""
            onClicked: frame.view.make(frame.part)
        }
        CreditText {
            Layout.fillWidth: true
            visible: frame.part.cost
            plain: frame.part.cost
            elide: Text.ElideRight
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
            Tip.text: frame.part.costTip
        }
    }
    PeloraText {
        width: parent.width
        visible: text
        text: frame.part.failure
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
        font: PeloraTheme.subheadline
        color: PeloraTheme.warning
        Tip.text: text
    }
}
