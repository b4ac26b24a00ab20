import QtQuick
import Pelora.Ui

// A small word on a ground of its own.
Rectangle {
    property alias text: word.text

    implicitWidth: word.implicitWidth + 10
    implicitHeight: word.implicitHeight + 4
    radius: 3
    color: Qt.alpha(PeloraTheme.secondary, 0.12)

    Text {
        id: word

        anchors.centerIn: parent
        textFormat: Text.PlainText
        font.pixelSize: 10
        font.weight: Font.Medium
        color: PeloraTheme.secondary
    }
}
