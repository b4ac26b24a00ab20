import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs

// One output of a job, full size, for as long as the job runs or if it has ended without a result.
FocusScope {
    id: page

    required property Jobs view

    Accessible.role: Accessible.Pane
    Accessible.name: "Generation"

    GenerationFullViewModel {
        id: generation

        jobs: page.view
    }
    // Its result will stand in the same place.
    Item {
        id: stage

        anchors.fill: parent
        anchors.leftMargin: 16
        anchors.rightMargin: 16
        anchors.topMargin: 2
        anchors.bottomMargin: 6
        visible: generation.there

        MouseArea {
            anchors.fill: parent
            onPressed: page.forceActiveFocus(Qt.MouseFocusReason)
        }
        MediaPreview {
            id: source

            anchors.fill: parent
            visible: generation.source.there
            focus: true
            name: generation.source.name
            url: generation.source.url
            thumbnail: generation.source.thumbnail
            type: generation.source.type
            pixels: generation.source.pixels
            large: true
            holdEnd: generation.work === InPlaceWork.ContinueClip
        }
        FittedFrame {
            id: frame

            aspect: generation.aspect

            GeneratingBackdrop {
                anchors.fill: parent
                visible: !source.visible && !generation.working
                seed: generation.seed
                paused: true
            }
            JobOverlay {
                anchors.fill: parent
                visible: generation.working
                jobs: page.view
                jobID: generation.jobID
                outputIndex: generation.outputIndex
                work: generation.work
                picture: generation.source.url
                lit: !source.enlarged
                footing: source.visible ? Math.max(0, source.footing - frame.y) : 0
                room: stage.width
                backdrop: !source.visible
                sound: generation.makesSound
            }
        }
        StoppedBox {
            anchors.centerIn: parent
            width: Math.min(implicitWidth, parent.width - 40)
            visible: generation.stopped
            view: generation
        }
    }
    QuietEmptyState {
        anchors.centerIn: parent
        visible: !generation.there
        title: "Generation unavailable"
        message: "Return to the gallery to select another item."
    }
}
