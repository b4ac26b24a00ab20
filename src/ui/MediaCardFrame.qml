import QtQuick
import Pelora.Ui

// The frame of a card in a gallery. Its corners cut off what reaches into them.
Item {
    id: frame

    property bool selected: false
    property bool hovered: false
    default property alias content: inside.data

    Shadow {
        anchors.fill: parent
        anchors.topMargin: 2
        anchors.bottomMargin: -2
        visible: frame.selected || frame.hovered
        radius: 8
        blur: 6
        color: Qt.rgba(0, 0, 0, 0.18)
    }
    Rectangle {
        id: inside

        anchors.fill: parent
        color: PeloraTheme.elevated
        layer.enabled: true
        layer.effect: ShaderEffect {
            property real radius: 8
            property size size: Qt.size(width, height)

            fragmentShader: "qrc:/shaders/rounded.frag.qsb"
        }
    }
    Rectangle {
        anchors.fill: parent
        radius: 8
        color: "transparent"
        border.width: frame.selected ? 2 : 1
        border.color: frame.selected ? PeloraTheme.rose : frame.hovered ? PeloraTheme.controlBorder : PeloraTheme.border
    }
}
