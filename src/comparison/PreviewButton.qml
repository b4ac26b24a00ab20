import QtQuick
import Pelora.Ui
import Pelora.Jobs

// A round button that lies on a picture.
JobCardButton {
    size: 12
    symbolColor: "white"
    lit: false

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: width / 2
        color: Qt.rgba(0, 0, 0, hover.inside ? 0.7 : 0.45)
    }
    QuietHover { id: hover }
}
