import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Video

// A clip to lay a sound under.
T.RadioButton {
    id: tile

    required property LayUnderClipViewModel view
    required property var assetID
    required property string name
    required property string place
    required property url thumbnail
    required property bool chosen

    padding: 6
    focusPolicy: Qt.NoFocus
    text: name
    autoExclusive: false
    checkable: false
    checked: chosen
    Accessible.name: name
    Accessible.description: place
    Accessible.checked: checked
    Tip.text: hover.inside && label.truncated ? name : ""
    // They press the sheet's button, also while that waits for a choice.
    Keys.onReturnPressed: {}
    Keys.onEnterPressed: {}
    onClicked: view.choose(assetID)

    contentItem: Column {
        spacing: 4

        AssetThumbnail {
            width: parent.width
            height: 86
            url: tile.thumbnail
            type: "video"
            topRadius: 4
            bottomRadius: 4
        }
        PeloraText {
            id: label

            width: parent.width
            text: tile.name
            elide: Text.ElideMiddle
            font: PeloraTheme.subheadline
        }
        PeloraText {
            width: parent.width
            text: tile.place
            elide: Text.ElideRight
            font: PeloraTheme.caption
            color: PeloraTheme.secondary
        }
    }
    background: Rectangle {
        radius: 4
        color: tile.chosen ? PeloraTheme.selection : hover.inside ? PeloraTheme.controlHover : PeloraTheme.sidebar
        border.width: tile.chosen ? 1.5 : 0
        border.color: PeloraTheme.rose

        FocusRing {
            anchors.margins: 0
            visible: tile.activeFocus && Keyboard.tabbed
        }
    }

    QuietHover { id: hover }
}
