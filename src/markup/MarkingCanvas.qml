import QtQuick
import Pelora.Markup

// Lies over a picture, on which the user drags out boxes. A `MarkupOverlay` below it shows them.
MouseArea {
    id: canvas

    required property MarkedBoxes areas
    property rect picture: Qt.rect(0, 0, width, height) // where it lies; some of it may be out of sight
    property point from

    clip: true
    cursorShape: Qt.CrossCursor
    preventStealing: true
    Accessible.role: Accessible.Graphic
    Accessible.name: "Drag to mark an area to change"
    onPressed: mouse => from = Qt.point(mouse.x, mouse.y)
    onPositionChanged: mouse => areas.drag(from, Qt.point(mouse.x, mouse.y), picture)
    onReleased: areas.drop()
    onCanceled: areas.giveUp()

    ShaderEffect {
        readonly property rect drawn: canvas.areas.drawing
        readonly property size size: Qt.size(width, height)
        readonly property color color: Qt.rgba(0.93, 0.11, 0.14, 0.8)

        visible: drawn.width > 0
        x: drawn.x
        y: drawn.y
        width: drawn.width
        height: drawn.height
        fragmentShader: "qrc:/shaders/dashes.frag.qsb"
    }
}
