import QtQuick
import Pelora.Ui
import Pelora.App

// What stands on the screen while the application starts. Nobody can click it or type into it.
Window {
    id: window

    required property RootViewModel root
    property bool leaving: false // it fades away
    readonly property string status: "Opening your workspace…"

    title: "Pelora Studio is starting"
    flags: Qt.SplashScreen | Qt.FramelessWindowHint | Qt.WindowTransparentForInput | Qt.WindowDoesNotAcceptFocus
    x: Screen.virtualX + Math.round((Screen.width - width) / 2)
    y: Screen.virtualY + Math.round((Screen.height - height) / 2)
    width: 640
    height: 380
    color: "transparent"

    Item {
        anchors.fill: parent
        opacity: window.leaving ? 0 : 1
        Accessible.role: Accessible.StaticText
        Accessible.name: "Pelora Studio is starting. " + window.status

        Behavior on opacity {
            NumberAnimation { duration: 350; easing.type: Easing.InOutQuad }
        }

        ShaderEffect {
            property real now: clock.now
            property real radius: 14
            property size size: Qt.size(width, height)

            anchors.fill: parent
            fragmentShader: "qrc:/shaders/splash.frag.qsb"
        }
        FrameAnimation {
            id: clock

            property real now: 1.5 // what people see who want no motion

            running: Sight.seen && !PeloraTheme.reduceMotion
            onTriggered: now = elapsedTime
        }
        Rectangle {
            anchors.fill: parent
            radius: 14
            color: "transparent"
            border.color: Qt.rgba(1, 1, 1, 0.14)
        }
        RoseShape {
            y: 58
            width: 236
            height: parent.height - 116
            color: PeloraTheme.brightRose
        }
        Item {
            x: 236
            y: 104
            width: parent.width - 236 - 36
            height: parent.height - 104 - 30

            Text {
                id: name

                text: "Pelora Studio"
                font.family: PeloraTheme.body.family + " Display"
                font.pixelSize: 46
                font.weight: Font.Medium
                font.letterSpacing: 0.5
                color: "white"
            }
            Text {
                anchors.top: name.bottom
                anchors.topMargin: 6
                text: "Your AI Media Workstation"
                font.family: PeloraTheme.body.family + " Display"
                font.pixelSize: 15
                font.weight: Font.Medium
                font.letterSpacing: 0.6
                color: Qt.rgba(1, 1, 1, 0.82)
            }
            LoadingBar {
                anchors.bottom: status.top
                anchors.bottomMargin: 9
                width: parent.width
                height: 3
            }
            Text {
                id: status

                anchors.bottom: parent.bottom
                text: window.status
                font.pixelSize: 11
                color: Qt.rgba(1, 1, 1, 0.85)
            }
            Text {
                anchors.right: parent.right
                anchors.bottom: parent.bottom
                text: "Version " + window.root.version
                font.pixelSize: 11
                color: Qt.rgba(1, 1, 1, 0.6)
            }
        }
    }
}
