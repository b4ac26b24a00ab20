import QtQuick
import Pelora.Ui

// A waveform that comes into being where a sound will appear.
ShaderEffect {
    id: waveform

    property int seed: 0 // chooses its shape
    property bool large: false
    property bool rising: false // out of the picture above which it lies
    property bool sinking: false // into the picture again

    readonly property real round: clock.now % 4.2
    property real bars: large ? 120 : 44
    property real margin: large ? 0.06 : 0.07
    property real reach: large ? 0.28 : 0.3
    property real sweep: Math.min(round / 3.024 * 1.2 - 0.05, 1.15)
    property real fade: 1 - Math.min(2 * round, 1)
    property real pattern: Math.abs(seed % 997) / 97
    property real breath: 3.1 * clock.now % (2 * Math.PI)
    property real flicker: 5.3 * clock.now % (2 * Math.PI)
    property size size: Qt.size(width, height)
    property point radii: large ? Qt.point(480, 520) : Qt.point(150, 160)
    property real rise: rising ? height / 2 : 0.001
    property real sink: sinking ? height / 4 : 0.001
    property color rose: PeloraTheme.rose

    fragmentShader: "qrc:/shaders/waveform.frag.qsb"
    Accessible.ignored: true

    MotionClock {
        id: clock

        rate: 30
        still: 2
    }
}
