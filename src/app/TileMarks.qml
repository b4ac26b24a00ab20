import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.App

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

    signal heartClicked
    signal rated(int stars)

    component Badge: Rectangle {
        default property alias content: row.data

        width: row.width + 12
        height: 18
        radius: 4
        color: Qt.rgba(0, 0, 0, 0.65)

        Row {
            id: row

            anchors.centerIn: parent
            spacing: 3
        }
    }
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
        Accessible.name: marks.favorite ? "Remove Favorite" : "Favorite"
        onClicked: marks.heartClicked()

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
    Row {
        x: 7
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 7
        spacing: 5

        Badge {
            anchors.verticalCenter: parent.verticalCenter
            visible: marks.length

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
        TileRating {
            anchors.verticalCenter: parent.verticalCenter
            rating: marks.rating
            whole: marks.hovered || marks.selected
            live: marks.hovered
            onRated: stars => marks.rated(stars)
        }
    }
    Rectangle {
        anchors.right: parent.right
        anchors.bottom: parent.bottom
        anchors.margins: 7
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
