import QtQuick
import Pelora.Ui
import Pelora.Jobs

// Why a job has ended without a result, and what that has cost.
Rectangle {
    id: box

    required property GenerationFullViewModel view

    component Line: SelectableText {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        color: "white"
    }

    implicitWidth: 440
    implicitHeight: column.height + 40
    radius: 12
    color: Qt.rgba(0, 0, 0, 0.8)

    Column {
        id: column

        x: 20
        y: 20
        width: parent.width - 40
        spacing: 8

        Symbol {
            anchors.horizontalCenter: parent.horizontalCenter
            name: box.view.cancelled ? "stop.circle" : "exclamationmark.triangle"
            size: 22
            color: "white"
        }
        PeloraText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: box.view.cancelled ? "Generation cancelled" : "Generation did not finish"
            font: PeloraTheme.headline
            color: "white"
        }
        Line {
            visible: text
            text: box.view.problem
        }
        Line {
            visible: text
            text: box.view.charge
            color: Qt.rgba(1, 1, 1, 0.7)
        }
    }
}
