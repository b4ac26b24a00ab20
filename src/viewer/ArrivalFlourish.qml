pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Jobs

// Greets a picture that has just arrived: light runs along its edge, and sparkles fly from its middle.
Item {
    id: flourish

    property real time: 1.6 // seconds since it began; then it is over

    function play() {
        if (!PeloraTheme.reduceMotion)
            course.restart();
    }

    clip: true
    visible: time < 1.6
    Accessible.ignored: true

    NumberAnimation {
        id: course

        target: flourish
        property: "time"
        from: 0
        to: 1.6
        duration: 1600
    }
    LightRing {
        anchors.fill: parent
        opacity: Math.pow(Math.max(0, 1 - flourish.time / 1.4), 2)
        now: 0
        turn: flourish.time / 4
        line: 4
        halo: 18
        blur: 22
        glow: 0.9
    }
    Repeater {
        // Where each one goes, in shares of the size, how large it is, and when it sets off.
        model: [
            {x: -0.30, y: -0.26, size: 26, late: 0},
            {x: 0.31, y: -0.22, size: 20, late: 0.08},
            {x: -0.36, y: 0.14, size: 16, late: 0.16},
            {x: 0.35, y: 0.20, size: 24, late: 0.05},
            {x: -0.12, y: -0.36, size: 14, late: 0.20},
            {x: 0.14, y: 0.36, size: 15, late: 0.12},
            {x: 0.42, y: -0.02, size: 12, late: 0.24},
            {x: -0.44, y: -0.04, size: 13, late: 0.10}
        ]

        ShaderEffect {
            required property var modelData
            readonly property real progress: Math.max(0, Math.min((flourish.time - modelData.late) / 0.9, 1))
            readonly property real way: 1 - Math.pow(1 - progress, 2)
            readonly property real swell: Math.sin(Math.PI * progress)
            property color halo: PeloraTheme.softRose

            x: flourish.width * (0.5 + modelData.x * way) - width / 2
            y: flourish.height * (0.5 + modelData.y * way) - height / 2
            width: 2 * modelData.size
            height: width
            visible: progress > 0 && progress < 1
            opacity: swell
            scale: 0.3 + 0.9 * swell
            rotation: 60 * progress
            fragmentShader: "qrc:/shaders/sparkle.frag.qsb"
        }
    }
}
