import QtQuick
import Pelora.Ui

// A band of light that passes over the item again and again.
ShaderEffect {
    id: sheen

    required property real now
    property real period: 3.2
    property real peak: 0.16
    property point way: Qt.point(1, 1) // from the top left corner, in shares of the size

    property real at: PeloraTheme.reduceMotion ? 0.5 : now % period / period
    property size size: Qt.size(width, height)

    fragmentShader: "qrc:/shaders/sheen.frag.qsb"
}
