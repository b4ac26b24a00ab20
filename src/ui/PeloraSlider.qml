import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

T.Slider {
    id: slider

    property bool ringed: activeFocus

    implicitWidth: 140
    implicitHeight: 18
    opacity: enabled ? 1 : 0.5
    layer.enabled: !enabled // or the track shines through the handle
    focusPolicy: Qt.TabFocus

    background: Rectangle {
        y: (slider.height - height) / 2
        width: slider.width
        height: 4
        radius: 2
        color: PeloraTheme.mix(PeloraTheme.control, PeloraTheme.controlBorder, 0.8)

        Rectangle {
            width: slider.handle.x + slider.handle.width / 2
            height: parent.height
            radius: 2
            color: PeloraTheme.rose
        }
    }
    handle: Rectangle {
        x: slider.visualPosition * (slider.width - width)
        y: (slider.height - height) / 2
        width: 14
        height: 14
        radius: 7
        color: slider.pressed ? "#f0e6ea" : "white"
        border.color: PeloraTheme.dark ? "transparent" : PeloraTheme.controlBorder

        Shadow {
            z: -1
            anchors.fill: parent
            anchors.topMargin: 1
            anchors.bottomMargin: -1
            radius: 7
            blur: 3
            color: Qt.rgba(0, 0, 0, 0.35)
        }
        FocusRing {
            corner: 7
            visible: slider.ringed
        }
    }
}
