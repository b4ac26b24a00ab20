import QtQuick
import Pelora.Ui

// A thin bar of progress that has no measure, on a `GeneratingBackdrop`.
Rectangle {
    id: bar

    readonly property real head: 1.35 * (0.5 - 0.5 * Math.cos(Math.PI * (clock.now / 1.6 % 1)))

    implicitWidth: 160
    implicitHeight: 3
    radius: height / 2
    color: Qt.rgba(1, 1, 1, 0.22)
    Accessible.role: Accessible.ProgressBar

    Rectangle {
        x: bar.width * Math.max(bar.head - 0.35, 0)
        width: bar.width * Math.min(bar.head, 1) - x
        height: bar.height
        radius: bar.radius
        color: Qt.rgba(1, 1, 1, 0.9)
    }
    MotionClock {
        id: clock

        rate: 30
        still: 0.8
    }
}
