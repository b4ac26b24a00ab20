import QtQuick
import Pelora.Ui

// Light in moving colours along the inside of the edge.
ShaderEffect {
    id: ring

    required property real now
    property real line: 3
    property real halo: 9
    property real blur: 14

    property real turn: PeloraTheme.reduceMotion ? 0.5 : now % 6 / 6
    property real glow: PeloraTheme.reduceMotion ? 0.575 : 0.45 + 0.25 * (0.5 - 0.5 * Math.cos(Math.PI * now / 2))
    property size size: Qt.size(width, height)

    fragmentShader: "qrc:/shaders/ring.frag.qsb"
}
