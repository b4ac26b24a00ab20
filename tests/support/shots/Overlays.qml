pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Jobs
import Pelora.Shots

// What shows while models work. No part of the application.
T.ApplicationWindow {
    width: 1360
    height: 880
    color: PeloraTheme.window
    title: "Working"

    component Place: Item {
        width: 424
        height: 268
    }
    component Source: Image {
        anchors.fill: parent
        source: "file://" + Samples.picture
        fillMode: Image.PreserveAspectCrop
    }

    Grid {
        anchors.centerIn: parent
        columns: 3
        spacing: 18

        Repeater {
            model: [
                {work: InPlaceWork.Edit, caption: "Editing with Flux Kontext", detail: "Queued"},
                {work: InPlaceWork.EditMarked, caption: "Editing the marked areas with Flux Fill"},
                {work: InPlaceWork.Animate, caption: "Animating with Kling"},
                {work: InPlaceWork.CutOut, caption: "Cutting out with Birefnet"},
                {work: InPlaceWork.Upscale, caption: "Upscaling 4× with Clarity"},
                {work: InPlaceWork.ClipSound, caption: "Scoring this clip with Lyria"}
            ]

            Place {
                id: place

                required property var modelData

                Source { }
                WorkingOverlay {
                    anchors.fill: parent
                    work: place.modelData.work
                    caption: place.modelData.caption
                    detail: place.modelData.detail ?? ""
                    since: new Date(Date.now() - 83000)
                    picture: "file://" + Samples.picture
                    marks: [Qt.rect(0.1, 0.15, 0.3, 0.4), Qt.rect(0.55, 0.3, 0.3, 0.35)]
                }
            }
        }
        Place {
            WorkingOverlay {
                anchors.fill: parent
                work: InPlaceWork.Generate
                backdrop: true
                seed: 5
                caption: "Generating with Flux"
                since: new Date()
            }
        }
        Place {
            WorkingOverlay {
                anchors.fill: parent
                work: InPlaceWork.Generate
                sound: true
                seed: 5
                caption: "Generating with MiniMax"
                since: new Date()
            }
        }
        Place {
            GeneratingBackdrop {
                width: 200
                height: 150
                seed: 70

                GeneratingSparkle { anchors.centerIn: parent }
            }
            GeneratingWaveform {
                x: 214
                width: 200
                height: 150
                seed: 70
            }
        }
    }
}
