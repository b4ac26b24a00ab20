pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Viewer
import Pelora.Shots

// What greets a result, at several moments. No part of the application.
T.ApplicationWindow {
    width: 1360
    height: 880
    color: PeloraTheme.window
    title: "Arrivals"

    Grid {
        anchors.centerIn: parent
        columns: 2
        spacing: 18

        Repeater {
            model: [0.05, 0.3, 0.7, 3]

            Image {
                id: place

                required property real modelData

                width: 630
                height: 410
                source: "file://" + Samples.picture
                fillMode: Image.PreserveAspectCrop

                ArrivalFlourish {
                    anchors.fill: parent
                    time: place.modelData
                }
                ArrivalNote {
                    anchors.centerIn: parent
                    visible: place.modelData > 1
                    caption: "Upscaled"
                    figure: "2×"
                    detail: "1536 × 1024   →   3072 × 2048"
                }
            }
        }
    }
}
