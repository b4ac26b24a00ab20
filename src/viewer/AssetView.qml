import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs
import Pelora.Markup
import Pelora.Viewer

// One item of the library, full size, with the work on it.
FocusScope {
    id: page

    required property AssetViewModel view

    onVisibleChanged: {
        if (visible)
            preview.focus = true; // and no button beside it
    }
    Keys.onPressed: event => {
        event.accepted = view.pressMarking(event.key, event.modifiers, event.isAutoRepeat);
        if (event.accepted || !view.asksFullScreen(event.key, event.modifiers))
            return;
        event.accepted = true;
        Players.peloraVideoFullScreen();
    }

    Item {
        id: stage

        anchors.fill: parent
        anchors.leftMargin: 16
        anchors.rightMargin: 16
        anchors.topMargin: 2
        anchors.bottomMargin: 6
        visible: page.view.item.there

        MediaPreview {
            id: preview

            anchors.fill: parent
            focus: true
            itemID: page.view.item.itemID
            name: page.view.item.name
            url: page.view.item.url
            thumbnail: page.view.item.thumbnail
            type: page.view.item.type
            pixels: page.view.item.pixels
            large: true
            autoplay: page.view.autoplay
            holdEnd: page.view.work === InPlaceWork.ContinueClip
            caption: page.view.item.caption
            detail: page.view.item.detail
        }
        FittedFrame {
            id: frame

            visible: page.view.aspect > 0
            aspect: page.view.aspect

            JobOverlay {
                anchors.fill: parent
                visible: page.view.worked
                jobs: page.view.jobs
                jobID: page.view.jobID
                work: page.view.work
                picture: page.view.item.url
                lit: !preview.enlarged
                footing: Math.max(0, preview.footing - frame.y)
                room: stage.width
            }
            ArrivalView {
                anchors.fill: parent
                view: page.view
            }
        }
        // These follow a picture that is enlarged.
        Item {
            anchors.fill: parent
            visible: page.view.marks.length && page.view.item.type === "image"
            clip: preview.enlarged

            Item {
                x: preview.place.x
                y: preview.place.y
                width: preview.place.width
                height: preview.place.height

                MarkupOverlay {
                    aspect: page.view.aspect
                    boxes: page.view.marks
                }
            }
        }
        MarkingCanvas {
            anchors.fill: parent
            visible: page.view.beingMarked
            areas: page.view.marking.areas
            picture: preview.place
            onPressed: preview.forceActiveFocus(Qt.MouseFocusReason)
            onVisibleChanged: {
                if (visible)
                    preview.forceActiveFocus();
            }
        }
        MarkingBar {
            visible: page.view.beingMarked
            areas: page.view.marking.areas
            onDone: page.view.marking.finish()
        }
    }
    QuietEmptyState {
        anchors.centerIn: parent
        visible: !page.view.item.there
        title: "Asset unavailable"
        message: "Return to the gallery to select another item."
    }
}
