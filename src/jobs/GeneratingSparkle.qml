import QtQuick
import Pelora.Ui

// Pulses where a result will appear.
Item {
    id: sparkle

    property real size: 22

    implicitWidth: symbol.implicitWidth
    implicitHeight: symbol.implicitHeight

    Shadow {
        anchors.centerIn: parent
        width: sparkle.size * 0.7
        height: width
        radius: width / 2
        blur: sparkle.size / 2
        color: Qt.rgba(0, 0, 0, 0.3)
    }
    Symbol {
        id: symbol

        name: "sparkles"
        size: sparkle.size
        color: "white"
        opacity: 0.625 + 0.275 * Math.cos(2 * Math.PI * clock.now / 1.6)
    }
    MotionClock {
        id: clock

        rate: 30
    }
}
