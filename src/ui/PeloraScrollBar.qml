import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// Shows whenever its view can scroll, so that nobody takes a part for the whole.
T.ScrollBar {
    id: bar

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    padding: 3
    minimumSize: 0.06
    visible: size < 1

    contentItem: Rectangle {
        implicitWidth: bar.interactive ? 6 : 3
        implicitHeight: implicitWidth
        radius: 3
        color: PeloraTheme.text
        opacity: bar.pressed ? 0.55 : bar.hovered ? 0.42 : bar.active ? 0.34 : 0.22

        Behavior on opacity {
            NumberAnimation { duration: 180 }
        }
    }
}
