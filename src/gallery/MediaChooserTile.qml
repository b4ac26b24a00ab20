import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Gallery

// An item of the library to tick.
T.CheckBox {
    id: tile

    required property MediaChooserModel items
    required property var assetID
    required property string name
    required property string mediaType
    required property url thumbnail
    required property bool ticked
    required property real pictureHeight

    height: pictureHeight + 20
    focusPolicy: Qt.NoFocus
    text: name
    checked: ticked
    nextCheckState: () => checkState // the chooser decides
    Accessible.name: name
    Tip.text: hover.inside && label.truncated ? name : ""
    onClicked: items.tick(assetID)

    AssetThumbnail {
        width: parent.width
        height: tile.pictureHeight
        url: tile.thumbnail
        type: tile.mediaType
        fit: true
        topRadius: 2
        bottomRadius: 2
    }
    Rectangle {
        width: parent.width
        height: tile.pictureHeight
        radius: 2
        color: hover.inside ? Qt.alpha(PeloraTheme.text, 0.08) : "transparent"
        border.width: tile.ticked ? 2 : 0
        border.color: PeloraTheme.rose

        Rectangle {
            anchors.right: parent.right
            anchors.top: parent.top
            anchors.margins: 6
            width: 12
            height: 12
            radius: 6
            visible: tile.ticked
            color: "white"

            Symbol {
                anchors.centerIn: parent
                name: "checkmark.circle.fill"
                size: 16
                color: PeloraTheme.rose
            }
        }
        FocusRing {
            anchors.margins: 0
            visible: tile.activeFocus && Keyboard.tabbed
        }
    }
    PeloraText {
        id: label

        y: tile.pictureHeight + 4
        width: parent.width
        text: tile.name
        elide: Text.ElideMiddle
        horizontalAlignment: Text.AlignHCenter
        font: PeloraTheme.subheadline
    }

    QuietHover { id: hover }
}
