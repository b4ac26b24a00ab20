import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

T.ProgressBar {
    id: bar

    implicitWidth: 160
    implicitHeight: 4

    background: Rectangle {
        radius: 2
        color: PeloraTheme.mix(PeloraTheme.control, PeloraTheme.controlBorder, 0.8)
    }
    contentItem: Item {
        clip: true

        Rectangle {
            property real phase

            x: bar.indeterminate ? (phase * 1.35 - 0.35) * parent.width : 0
            width: bar.indeterminate ? parent.width * 0.35 : parent.width * bar.position
            height: parent.height
            radius: 2
            color: PeloraTheme.rose

            Behavior on width {
                enabled: !bar.indeterminate
                NumberAnimation { duration: 150 }
            }
            NumberAnimation on phase {
                running: bar.indeterminate && bar.Sight.seen
                from: 0
                to: 1
                duration: 1300
                loops: Animation.Infinite
                easing.type: Easing.InOutQuad
            }
        }
    }
}
