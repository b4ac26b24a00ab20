import QtQuick
import Pelora.Ui

// What popovers, menus, sheets and tooltips lie on.
Rectangle {
    id: face

    radius: 8
    color: PeloraTheme.elevated
    border.color: PeloraTheme.border

    Shadow {
        anchors.fill: parent
        anchors.topMargin: 4
        anchors.bottomMargin: -4
        z: -1
        radius: face.radius
        blur: 16
        color: Qt.rgba(0, 0, 0, PeloraTheme.dark ? 0.5 : 0.22)
    }
}
