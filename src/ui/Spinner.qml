pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// Something is at work, nobody knows for how long.
Item {
    id: spinner

    property bool running: visible
    property color color: PeloraTheme.secondary

    implicitWidth: 16
    implicitHeight: 16
    Accessible.role: Accessible.ProgressBar
    Accessible.name: "Working"

    Repeater {
        model: 8

        Rectangle {
            id: ray

            required property int index

            x: (spinner.width - width) / 2
            width: spinner.width / 8
            height: spinner.height / 3.4
            radius: width / 2
            color: spinner.color
            opacity: 0.15 + 0.85 * ((index + 8 - spinner.step) % 8) / 7
            transform: Rotation {
                origin.x: ray.width / 2
                origin.y: spinner.height / 2
                angle: ray.index * 45
            }
        }
    }

    property int step: 0

    Timer {
        interval: 100
        repeat: true
        running: spinner.running && spinner.Sight.seen
        onTriggered: spinner.step = (spinner.step + 1) % 8
    }
}
