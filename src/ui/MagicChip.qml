import QtQuick
import Pelora.Ui

// The button that has AI improve what the user has written. It keeps its colours while it can't be pressed, and is alive while
// the work runs.
PeloraButton {
    id: chip

    property bool working: false
    readonly property bool moving: working && clock.running
    readonly property real now: clock.now
    readonly property color violet: Qt.rgba(0.64, 0.48, 1, 1)
    readonly property color amber: Qt.rgba(1, 0.7, 0.36, 1)

    implicitHeight: 28
    horizontalPadding: 10
    font.pixelSize: 13
    font.weight: Font.DemiBold
    opacity: down ? 0.8 : 1

    contentItem: Item {
        implicitWidth: Math.ceil(writing.width)

        Item {
            id: writing

            anchors.centerIn: parent
            width: stars.width + (title.visible ? 5 + title.implicitWidth : 0)
            height: chip.height
            layer.enabled: true
            layer.effect: ShaderEffect {
                property var source
                property color first: PeloraTheme.magicInk[0]
                property color second: PeloraTheme.magicInk[1]
                property color third: PeloraTheme.magicInk[2]

                fragmentShader: "qrc:/shaders/ink.frag.qsb"
            }

            Symbol {
                id: stars

                anchors.verticalCenter: parent.verticalCenter
                name: "sparkles"
                size: 12
                bold: true
                scale: chip.moving ? 1 + 0.16 * Math.sin(7 * chip.now) : 1
                rotation: chip.moving ? 10 * Math.sin(3.5 * chip.now) : 0
            }
            Text {
                id: title

                anchors.verticalCenter: parent.verticalCenter
                x: stars.width + 5
                visible: chip.text
                text: chip.text
                textFormat: Text.PlainText
                font: chip.font
                color: PeloraTheme.text
            }
        }
    }
    background: Item {
        Shadow {
            anchors.fill: parent
            visible: opacity > 0
            opacity: chip.moving ? 0.35 + 0.2 * Math.sin(3.5 * chip.now) : chip.working ? 0.35 : chip.lit ? 0.3 : 0
            radius: 5
            blur: 7
            color: chip.violet
        }
        Rectangle {
            anchors.fill: parent
            radius: 5
            opacity: chip.working ? 0.22 : chip.lit ? 0.2 : 0.11
            gradient: Gradient {
                orientation: Gradient.Horizontal

                GradientStop { position: 0; color: PeloraTheme.rose }
                GradientStop { position: 0.5; color: chip.violet }
                GradientStop { position: 1; color: chip.amber }
            }
        }
        ShaderEffect {
            property real running: chip.moving ? 1 : 0
            property real turn: chip.now * 300 % 360 / 360
            property real line: chip.working ? 1.5 : 1
            property real radius: 5
            property size size: Qt.size(width, height)
            property color rose: PeloraTheme.rose
            property color violet: chip.violet
            property color amber: chip.amber

            anchors.fill: parent
            opacity: chip.working || chip.lit ? 1 : 0.65
            fragmentShader: "qrc:/shaders/chip_ring.frag.qsb"
        }
        FocusRing { visible: chip.ringed }
    }

    MotionClock {
        id: clock

        wanted: chip.working
        rate: 30
    }
}
