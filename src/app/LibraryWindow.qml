import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

T.ApplicationWindow {
    id: window

    property string error // until the user has read it

    title: "Pelora Studio"
    width: 1360
    height: 880
    minimumWidth: 1000
    minimumHeight: 660
    color: PeloraTheme.window

    Column {
        anchors.centerIn: parent
        spacing: 14

        RoseMark {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 64
            height: 88
        }
        Text {
            text: "Pelora Studio"
            textFormat: Text.PlainText
            font: PeloraTheme.title
            color: PeloraTheme.text
        }
    }

    Alert {
        title: "Pelora Studio"
        message: window.error
        visible: window.error
        onClosed: window.error = ""

        PeloraButton {
            text: "OK"
            prominent: true
            shortcut: "Return"
            onClicked: window.error = ""
        }
    }
}
