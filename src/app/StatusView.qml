pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Gallery
import Pelora.App

// The strip below the gallery.
Item {
    id: bar

    required property StatusViewModel view
    required property GalleryViewModel gallery
    required property CentralPages pages
    required property bool viewingGallery
    readonly property bool ofOne: view.fileName || strip.visible // shown full size

    implicitHeight: ofOne ? 40 : 28
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    // Where what scrolls goes out of sight
    Rectangle {
        width: parent.width
        height: 1
        visible: !bar.ofOne
        color: PeloraTheme.border
    }
    SidewaysFlickable {
        id: scroller

        anchors.fill: parent
        contentWidth: strip.visible ? width : Math.max(width, line.implicitWidth + 32)
    }
    RowLayout {
        id: line

        parent: scroller.contentItem
        x: 16
        width: scroller.contentWidth - 32
        height: bar.height - (bar.ofOne ? 6 : 0)
        spacing: 12

        TextInput {
            id: fileName

            Layout.fillWidth: true
            Layout.preferredWidth: 40 // at least
            visible: bar.view.fileName
            readOnly: true
            selectByMouse: true
            clip: true
            text: activeFocus ? bar.view.fileName : shortened.elidedText
            horizontalAlignment: TextInput.AlignLeft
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
        PageLoader {
            id: strip

            Layout.fillWidth: true
            visible: page.view !== null
            page: bar.pages.strip
        }
        PeloraText {
            visible: text
            text: bar.view.count
            font: PeloraTheme.tabular(PeloraTheme.subheadline)
            color: PeloraTheme.secondary
        }
        // Buttons that are made and gone again within one change end the application if the layout itself holds them.
        Row {
            visible: links.count
            spacing: 12

            Repeater {
                id: links

                model: bar.view.fileName ? null : bar.view.actions

                PlainButton {
                    id: link

                    required property actionButton row

                    enabled: row.enabled
                    text: row.title
                    font: PeloraTheme.subheadline
                    color: PeloraTheme.rose
                    onClicked: menu.openUnder(link, bar.view.press(row))
                }
            }
        }
        Item {
            Layout.fillWidth: true
            Layout.minimumWidth: 20
            visible: !bar.ofOne
        }
        Spinner {
            Layout.preferredWidth: 12
            Layout.preferredHeight: 12
            visible: bar.view.copying
        }
        Rectangle {
            Layout.preferredWidth: 5
            Layout.preferredHeight: 5
            visible: bar.view.work && !bar.view.copying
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
        Row {
            visible: buttons.count
            spacing: 12

            Repeater {
                id: buttons

                model: bar.view.fileName ? bar.view.actions : null

                PeloraButton {
                    id: button

                    required property actionButton row

                    enabled: row.enabled
                    text: row.title
                    onClicked: menu.openUnder(button, bar.view.press(row))
                }
            }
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
    ChoiceMenu { id: menu }
}
