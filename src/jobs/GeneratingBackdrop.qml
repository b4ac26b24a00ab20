import QtQuick
import Pelora.Ui

// Moving colour where a result will appear. Neighbours with other seeds don't move in step.
ShaderEffect {
    id: backdrop

    property int seed: 0
    property bool paused: false
    property real time: NaN // if given, it stands still at this moment

    readonly property real offset: Math.abs(seed % 997) / 997 * 2 * Math.PI
    property vector4d edges: Qt.vector4d(swing(0.31, 0), swing(0.27, 1.3), swing(0.25, 3.2), swing(0.33, 4))
    property point middle: Qt.point(swing(0.23, 2.1), swing(0.29, 0.7))

    function swing(speed, start) {
        return 0.5 + 0.16 * Math.sin(clock.now * speed * 4 + start + offset);
    }

    fragmentShader: "qrc:/shaders/backdrop.frag.qsb"
    Accessible.ignored: true

    MotionClock {
        id: clock

        wanted: !backdrop.paused && isNaN(backdrop.time)
        rate: 30
        still: backdrop.paused || PeloraTheme.reduceMotion || isNaN(backdrop.time) ? 0 : backdrop.time
    }
}
