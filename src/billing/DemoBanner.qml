import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// Stands above the library while the services are stand-ins, so that nobody takes it for their own.
Rectangle {
    implicitHeight: row.implicitHeight + 15
    color: Qt.alpha(PeloraTheme.rose, 0.1)

    RowLayout {
        id: row

        x: 16
        y: 7
        width: parent.width - 32
        spacing: 10

        Symbol {
            name: "sparkles"
            color: PeloraTheme.rose
        }
        PeloraText {
            Layout.fillWidth: true
            text: "This is a demo. The models and credits are stand-ins, and everything here is gone when you quit."
            wrapMode: Text.Wrap
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: PeloraTheme.border
    }
}
