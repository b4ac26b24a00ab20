import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Inspector

// The picture, clip or sound, small, with what is missing of it and what it cost to make.
ColumnLayout {
    id: head

    required property Inspector inspector
    readonly property PreviewViewModel view: inspector.preview
    readonly property string itemID: view.item.itemID

    Layout.fillWidth: true
    spacing: 14
    onItemIDChanged: hurry.restart()

    // Items that follow each other as fast as a held key repeats get no player.
    Timer {
        id: hurry

        interval: 150
    }
    Item {
        Layout.fillWidth: true
        implicitHeight: 150

        AssetThumbnail {
            anchors.fill: parent
            visible: !preview.type
            url: head.view.item.thumbnail
            type: head.view.item.type
            fit: true
        }
        MediaPreview {
            id: preview

            anchors.fill: parent
            name: head.view.item.name
            itemID: head.itemID
            url: head.view.item.url
            thumbnail: head.view.item.thumbnail
            type: hurry.running && head.view.item.type !== "image" ? "" : head.view.item.type
            pixels: head.view.item.pixels
        }
    }
    PeloraText {
        Layout.fillWidth: true
        visible: head.view.missing
        text: "The original file is missing."
        wrapMode: Text.Wrap
        color: PeloraTheme.warning
    }
    PeloraButton {
        visible: head.view.missing
        enabled: !head.view.busy
        text: "Relink Original…"
        onClicked: head.view.relinkOriginal()
    }
    RowLayout {
        visible: head.view.making
        spacing: 8
        Accessible.role: Accessible.StaticText
        Accessible.name: head.view.makingLabel
        Tip.text: head.view.makingTip

        PeloraText {
            Layout.fillWidth: true
            text: head.view.making
            elide: Text.ElideRight
            color: PeloraTheme.secondary
            Accessible.ignored: true
        }
        CreditText {
            plain: head.view.cost
            font.family: PeloraTheme.figures
            font.pixelSize: 12
            font.weight: Font.Medium
            color: PeloraTheme.rose
            Accessible.ignored: true
        }
    }
}
