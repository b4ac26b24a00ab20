import QtQuick

// Draws a texture greyer, darker, softer or with round upper corners: `layer.effect: Toned { saturation: 0 }`.
ShaderEffect {
    property var source
    property real saturation: 1
    property real brightness: 1
    property point spread // of the softening, in shares of the size
    property real topRadius: 0
    property size size: Qt.size(width, height)

    fragmentShader: "qrc:/shaders/toned.frag.qsb"
}
