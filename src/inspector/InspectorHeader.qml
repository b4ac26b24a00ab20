import QtQuick
import Pelora.Ui

// The line above everything that the inspector shows.
Item {
    id: header

    property string kind // of the item

    implicitHeight: 14 + caption.implicitHeight + 10

    component Caption: Text {
        y: 14
        font.pixelSize: 10
        color: PeloraTheme.secondary
    }

    Caption {
        id: caption

        x: 14
        text: "INSPECTOR"
        font.weight: Font.Medium
        font.letterSpacing: 1.2
    }
    Caption {
        anchors.right: parent.right
        anchors.rightMargin: 14
        text: header.kind.toUpperCase()
    }
}
