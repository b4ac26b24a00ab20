import QtQuick
import Pelora.Ui

// Shows which control the keyboard operates. Lies around the control's face.
Rectangle {
    property real corner: 4

    anchors.fill: parent
    anchors.margins: -3
    radius: corner + 3
    color: "transparent"
    border.width: 2
    border.color: Qt.alpha(PeloraTheme.rose, 0.7)
}
