import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery
import Pelora.App

// The strip below the gallery.
Item {
    id: bar

    required property StatusViewModel view
    required property GalleryViewModel gallery
    required property bool viewingGallery

    implicitHeight: view.fileName ? 40 : 28
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    // Where the tiles go out of sight
    Rectangle {
        width: parent.width
        height: 1
        visible: bar.viewingGallery
        color: PeloraTheme.border
    }
    RowLayout {
        anchors.fill: parent
        anchors.leftMargin: 16
        anchors.rightMargin: 16
        anchors.bottomMargin: bar.view.fileName ? 6 : 0
        spacing: 12

        TextInput {
            id: fileName

            Layout.fillWidth: true
            visible: bar.view.fileName
            readOnly: true
            selectByMouse: true
            clip: true
            text: activeFocus ? bar.view.fileName : shortened.elidedText
            font.pixelSize: 12
            color: PeloraTheme.secondary
            selectionColor: PeloraTheme.rose
            selectedTextColor: "white"
            Accessible.role: Accessible.StaticText
            Accessible.name: bar.view.fileName

            TextMetrics {
                id: shortened

                text: bar.view.fileName
                font: fileName.font
                elide: Qt.ElideMiddle
                elideWidth: fileName.width
            }
        }
        PeloraText {
            visible: text
            text: bar.view.count
            font: PeloraTheme.tabular(PeloraTheme.subheadline)
            color: PeloraTheme.secondary
        }
        PlainButton {
            visible: bar.view.comparable
            text: "Compare"
            font: PeloraTheme.subheadline
            color: PeloraTheme.rose
            onClicked: bar.view.compare()
        }
        Item {
            Layout.fillWidth: true
            Layout.minimumWidth: 20
            visible: !bar.view.fileName
        }
        Spinner {
            Layout.preferredWidth: 12
            Layout.preferredHeight: 12
            visible: bar.view.importing
        }
        Rectangle {
            Layout.preferredWidth: 5
            Layout.preferredHeight: 5
            visible: bar.view.work && !bar.view.importing
            radius: 2.5
            color: PeloraTheme.rose
        }
        PeloraText {
            Layout.maximumWidth: bar.width / 2
            visible: text
            text: bar.view.work
            elide: Text.ElideMiddle
            font: PeloraTheme.tabular(PeloraTheme.subheadline)
            color: PeloraTheme.secondary
        }
        PeloraButton {
            visible: bar.view.fileName
            enabled: bar.view.usableAsReference
            text: "Use as Reference"
            onClicked: bar.view.useAsReference()
        }
        PeloraButton {
            visible: bar.view.fileName
            text: "Reveal in Files"
            onClicked: bar.view.revealFile()
        }
        RowLayout {
            Layout.fillWidth: false
            visible: bar.viewingGallery
            spacing: 7

            Text {
                text: "Thumbnails"
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
            PeloraSlider {
                Layout.preferredWidth: 80
                from: bar.gallery.smallestTile
                to: bar.gallery.largestTile
                value: bar.gallery.tileSize
                Accessible.name: "Thumbnail size"
                Tip.text: Accessible.name
                Keys.onLeftPressed: bar.gallery.tileSize -= 10
                Keys.onRightPressed: bar.gallery.tileSize += 10
                onMoved: bar.gallery.tileSize = value
            }
        }
    }
}
