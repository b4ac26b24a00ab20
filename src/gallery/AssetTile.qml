import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Gallery

// One item of the gallery.
Item {
    id: tile

    required property GalleryViewModel view
    required property var assetID
    required property bool selected
    required property string title
    required property string mediaType
    required property url thumbnail
    required property bool mounted
    required property string length
    required property bool favorite
    required property int rating
    required property string status
    required property string source
    required property string cost
    required property string costLabel
    required property string marks
    readonly property alias hovered: hover.inside
    readonly property bool lit: hovered || selected
    readonly property real pictureHeight: Math.round(width / 1.2)

    component Detail: Text {
        textFormat: Text.PlainText
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }

    implicitHeight: pictureHeight + 50
    Accessible.role: Accessible.ListItem
    Accessible.name: title
    Accessible.description: marks
    Accessible.focusable: true
    Accessible.selectable: true
    Accessible.selected: selected
    Tip.text: hovered ? view.tip(assetID) : ""

    QuietHover { id: hover }
    MediaCardFrame {
        anchors.fill: parent
        selected: tile.selected
        hovered: tile.hovered

        AssetThumbnail {
            width: parent.width
            height: tile.pictureHeight
            url: tile.thumbnail
            type: tile.mediaType
            fill: tile.mounted ? CachedPicture.Mounted : CachedPicture.Cropped
            topRadius: 8
        }
        Rectangle {
            y: tile.pictureHeight
            width: parent.width
            height: 1
            color: PeloraTheme.border
        }
        Text {
            x: 10
            y: tile.pictureHeight + 9
            width: parent.width - 20
            text: tile.title
            textFormat: Text.PlainText
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignLeft
            font.family: PeloraTheme.callout.family
            font.pixelSize: 12
            font.weight: Font.DemiBold
            color: PeloraTheme.text
        }
        Row {
            id: origin

            x: 10
            y: tile.pictureHeight + 27
            spacing: 4

            Detail {
                width: Math.min(implicitWidth, tile.width - 20 - (cost.visible ? dot.width + cost.width + 8 : 0) - (day.visible ? day.width + 6 : 0))
                text: tile.source
                elide: Text.ElideRight
            }
            Detail {
                id: dot

                visible: tile.cost
                text: "·"
            }
            CreditText {
                id: cost

                visible: tile.cost
                plain: tile.cost
                Accessible.name: tile.costLabel
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
        }
        Detail {
            id: day

            anchors.right: parent.right
            anchors.rightMargin: 10
            y: origin.y
            visible: tile.lit
            text: visible ? tile.view.day(tile.assetID) : ""
        }
    }
    DragSurface {
        anchors.fill: parent
        onPressed: tile.forceActiveFocus(Qt.MouseFocusReason)
        onClicked: modifiers => tile.view.click(tile.assetID, modifiers)
        onDoubleClicked: tile.view.doubleClick()
        onDragged: tile.view.drag(tile.assetID, tile)
        onMenuAsked: (menu.createObject(tile) as ChoiceMenu).openAtPointer(tile.view.menu(tile.assetID))
    }
    TileMarks {
        width: parent.width
        height: tile.pictureHeight
        selected: tile.selected
        hovered: tile.hovered
        mediaType: tile.mediaType
        length: tile.length
        favorite: tile.favorite
        rating: tile.rating
        status: tile.status
        onHeartClicked: tile.view.controls.toggleFavorite(tile.assetID)
        onRated: stars => tile.view.controls.rate(tile.assetID, stars)
    }
    Component {
        id: menu

        ChoiceMenu { onClosed: destroy() }
    }
}
