import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A panel in the middle of the window that has to be answered before anything else. Escape closes it.
T.Popup {
    id: sheet

    default property alias item: content.item

    parent: T.Overlay.overlay
    x: Math.round((parent.width - width) / 2)
    y: Math.round((parent.height - height) / 2)
    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: topPadding + implicitContentHeight + bottomPadding
    width: Math.min(implicitWidth, parent.width - 48)
    height: Math.min(implicitHeight, parent.height - 48)
    padding: 20
    modal: true
    focus: true
    closePolicy: T.Popup.CloseOnEscape

    contentItem: FittedFlickable { id: content }
    background: PeloraPresented { radius: 10 }
    T.Overlay.modal: Rectangle {
        color: Qt.rgba(0, 0, 0, PeloraTheme.dark ? 0.5 : 0.28)

        Behavior on opacity {
            NumberAnimation { duration: 140 }
        }
    }
    enter: Transition {
        ParallelAnimation {
            NumberAnimation { property: "opacity"; from: 0; to: 1; duration: 140 }
            NumberAnimation { property: "scale"; from: 0.97; to: 1; duration: 140; easing.type: Easing.OutQuad }
        }
    }
    exit: Transition {
        NumberAnimation { property: "opacity"; from: 1; to: 0; duration: 100 }
    }
}
