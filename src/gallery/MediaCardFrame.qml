import QtQuick
import Pelora.Ui

// The frame of a card in a gallery. What reaches into its corners is round itself, like an `AssetThumbnail` with a `topRadius` of
// 8: a mask for each of a hundred cards would cost more than all that they show.
Item {
    id: frame

    property bool selected: false
    property bool hovered: false
    default property alias content: inside.data

    Shadow {
        anchors.fill: parent
        anchors.topMargin: 2
        anchors.bottomMargin: -2
        visible: frame.selected || frame.hovered
        radius: 8
        blur: 6
        color: Qt.rgba(0, 0, 0, 0.18)
    }
    Rectangle {
        id: inside

        anchors.fill: parent
        radius: 8
        color: PeloraTheme.elevated
    }
    Rectangle {
        anchors.fill: parent
        radius: 8
        color: "transparent"
        border.width: frame.selected ? 2 : 1
        border.color: frame.selected ? PeloraTheme.rose : frame.hovered ? PeloraTheme.controlBorder : PeloraTheme.border
    }
}
