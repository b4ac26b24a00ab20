import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Comparison

// One finished item on a contact sheet: its picture or clip, how it was made, and what the user thinks of it.
FocusScope {
    id: card

    required property ContactSheetWorkspaceViewModel view
    required property var assetID
    required property comparedAsset asset
    required property bool selected
    required property bool playing
    required property real previewHeight
    required property bool inSight // else its clip rests

    component Detail: PeloraText {
        elide: Text.ElideRight
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }
    // The clip begins anew whenever it is to play.
    component Clip: InlineVideo {
        required property url clip
        required property bool plays

        anchors.fill: parent
        visible: plays
        url: plays ? clip : ""
    }

    implicitHeight: previewHeight + 8 + details.implicitHeight
    Accessible.role: Accessible.ListItem
    Accessible.name: asset.title + ", " + asset.prompt
    Accessible.selected: selected
    onAssetIDChanged: preview.focus = true

    Item {
        id: preview

        width: parent.width
        height: card.previewHeight
        focus: true

        Rectangle {
            anchors.fill: parent
            color: PeloraTheme.sidebar
        }
        AssetThumbnail {
            anchors.fill: parent
            url: card.asset.thumbnail
            type: card.asset.type
            fit: true
            clear: true
        }
        Item {
            readonly property bool possible: card.visible && card.asset.clip

            anchors.fill: parent
            visible: card.inSight

            Clip {
                clip: card.asset.url
                plays: parent.possible && card.playing && !card.view.playAll
            }
            Clip {
                clip: card.asset.url
                plays: parent.possible && card.view.playAll
                muted: true
            }
        }
        // Rounds the corners of whatever lies below.
        Rectangle {
            anchors.fill: parent
            anchors.margins: -2
            radius: 6
            color: "transparent"
            border.width: 2
            border.color: card.selected ? PeloraTheme.rose : PeloraTheme.window
        }
        DragSurface {
            anchors.fill: parent
            onPressed: card.forceActiveFocus(Qt.MouseFocusReason)
            onClicked: card.view.inspect(card.assetID)
            onDoubleClicked: card.view.open(card.assetID)
        }
        PreviewButton {
            x: 8
            y: parent.height - height - 8
            visible: card.asset.clip && !card.view.playAll
            symbol: card.playing ? "pause.fill" : "play.fill"
            tip: card.playing ? "Pause" : "Play here, without opening it"
            tabbable: card.selected
            Accessible.name: card.playing ? "Pause video" : "Play video"
            onClicked: card.view.togglePlaying(card.assetID)
        }
        PreviewButton {
            x: parent.width - width - 6
            y: 6
            symbol: "xmark"
            tip: "Remove from contact sheet; keep in library"
            tabbable: card.selected
            onClicked: card.view.remove(card.assetID)
        }
    }
    ColumnLayout {
        id: details

        y: card.previewHeight + 8
        width: parent.width
        spacing: 8

        RowLayout {
            spacing: 8

            PlainButton {
                Layout.fillWidth: true
                Layout.maximumWidth: implicitWidth
                text: card.asset.title
                font.family: PeloraTheme.body.family
                font.pixelSize: 12
                font.weight: Font.DemiBold
                focusPolicy: Qt.NoFocus
                onClicked: card.view.inspect(card.assetID)
            }
            Item { Layout.fillWidth: true }
            HeartButton {
                side: 16
                reach: 4
                favorite: card.asset.favorite
                focusPolicy: card.selected || activeFocus ? Qt.TabFocus : Qt.NoFocus
                onClicked: card.view.controls.toggleFavorite(card.assetID)
            }
        }
        PromptText {
            Layout.fillWidth: true
            view: card.view
            copyable: card.asset.generated
            text: card.asset.prompt
            maximumLineCount: card.asset.generated ? 3 : 1
            font: PeloraTheme.subheadline
        }
        RowLayout {
            visible: card.asset.generated
            spacing: 8

            Detail {
                Layout.fillWidth: true
                text: card.asset.payer
            }
            CreditText {
                plain: card.asset.cost
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
                Tip.text: card.asset.costNote
            }
        }
        RowLayout {
            Detail {
                Layout.fillWidth: true
                text: card.asset.pixels
            }
            RatingControl {
                rating: card.asset.rating
                tabbable: card.selected
                onRated: stars => card.view.controls.rate(card.assetID, stars)
            }
        }
        DropdownButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Mini
            text: card.asset.status
            Accessible.name: "Status, " + text
            focusPolicy: card.selected || activeFocus ? Qt.TabFocus : Qt.NoFocus
            onOpening: choices = card.view.statuses(card.assetID)
        }
    }
}
