import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Gallery

// What lies on the picture of an item: that it is selected, its heart, length, stars and status.
Item {
    id: marks

    property bool selected: false
    property bool hovered: false
    property string mediaType
    property string length
    property bool favorite: false
    property int rating: 0
    property string status
    readonly property real line: height - 17 // the middle of what stands at the lower edge
    // The stars stay at the foot of the picture, whose middle is for selecting it. A badge for which they leave no room stands above.
    readonly property real upperLine: line - stars.height / 2 - 13
    readonly property bool kindRaised: stars.visible && kind.visible
        && 7 + kind.width + 5 + stars.width > (badge.visible ? badge.x - 4 : width - 7)
    readonly property bool badgeRaised: stars.visible && stars.x + stars.width > badge.x - 4

    signal heartClicked
    signal rated(int stars)

    component BadgeText: Text {
        textFormat: Text.PlainText
        font.family: PeloraTheme.caption.family
        font.pixelSize: 10
        font.weight: Font.Medium
        color: "white"
    }

    Rectangle {
        x: 10
        y: 10
        width: 12
        height: 12
        radius: 6
        visible: marks.selected
        color: "white"

        Symbol {
            anchors.centerIn: parent
            name: "checkmark.circle.fill"
            size: 16
            color: PeloraTheme.rose
        }
    }
    T.AbstractButton {
        id: heart

        anchors.right: parent.right
        anchors.rightMargin: 7
        y: 7
        implicitWidth: 28
        implicitHeight: 28
        visible: marks.favorite || marks.hovered
        focusPolicy: Qt.NoFocus
        hoverEnabled: false // or else the tile would count as left, and hide what is being pointed at
        Accessible.name: marks.favorite ? "Remove Favorite" : "Favorite"
        onClicked: marks.heartClicked()
        onDoubleClicked: {} // by then, another item may stand here

        background: Rectangle {
            radius: 14
            color: Qt.rgba(0, 0, 0, heart.down ? 0.65 : 0.45)
        }
        contentItem: Symbol {
            name: marks.favorite ? "heart.fill" : "heart"
            size: 13
            color: marks.favorite ? PeloraTheme.rose : "white"
        }
    }
    Rectangle {
        id: kind

        x: 7
        y: Math.round((marks.kindRaised ? marks.upperLine : marks.line) - height / 2)
        width: visible ? length.width + 12 : 0
        height: 18
        visible: marks.length
        radius: 4
        color: Qt.rgba(0, 0, 0, 0.65)

        Row {
            id: length

            anchors.centerIn: parent
            spacing: 3

            Symbol {
                anchors.verticalCenter: parent.verticalCenter
                name: marks.mediaType === "audio" ? "waveform" : "play.fill"
                size: 9
                color: "white"
            }
            BadgeText {
                anchors.verticalCenter: parent.verticalCenter
                text: marks.length
            }
        }
    }
    TileRating {
        id: stars

        x: kind.visible && !marks.kindRaised ? kind.x + kind.width + 5 : 7
        y: Math.round(marks.line - height / 2)
        rating: marks.rating
        whole: marks.hovered || marks.selected
        onRated: count => marks.rated(count)
    }
    Rectangle {
        id: badge

        x: marks.width - 7 - width
        y: Math.round((marks.badgeRaised ? marks.upperLine : marks.line) - height / 2)
        visible: marks.status
        width: status.width + 10
        height: status.height + 4
        radius: 3
        color: PeloraTheme.rose

        BadgeText {
            id: status

            anchors.centerIn: parent
            text: marks.status
            font.pixelSize: 9
            font.weight: Font.Bold
            font.letterSpacing: 0.6
        }
    }
}
