import QtQuick
import Pelora.Ui

// A light that runs to and fro.
Rectangle {
    id: bar

    property real at // from end to end
    readonly property bool moving: Sight.seen

    radius: height / 2
    color: Qt.rgba(1, 1, 1, 0.2)

    Rectangle {
        x: bar.at * (bar.width - width)
        width: 0.32 * bar.width
        height: bar.height
        radius: bar.radius
        gradient: Gradient {
            orientation: Gradient.Horizontal

            GradientStop { position: 0; color: Qt.rgba(243 / 255, 93 / 255, 137 / 255, 0.5) }
            GradientStop { position: 0.5; color: "#8b7cf6" }
            GradientStop { position: 1; color: "#f5b454" }
        }
    }
    SequentialAnimation on at {
        running: bar.moving
        loops: Animation.Infinite

        NumberAnimation { to: 1; duration: 1100; easing.type: Easing.InOutQuad }
        NumberAnimation { to: 0; duration: 1100; easing.type: Easing.InOutQuad }
    }
}
