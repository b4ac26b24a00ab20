import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Gallery

// Lets the user tick items of the library, inside another panel or as all that a sheet holds.
Item {
    id: chooser

    required property MediaChooserModel items
    property bool embedded: false

    signal done

    implicitWidth: 420
    implicitHeight: 340
    onVisibleChanged: items.listing = visible
    Component.onCompleted: items.listing = visible

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: chooser.embedded ? 12 : 14
        spacing: 12

        RowLayout {
            visible: !chooser.embedded
            spacing: 8

            PeloraText {
                Layout.fillWidth: true
                text: chooser.items.title
                elide: Text.ElideRight
                font: PeloraTheme.headline
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                text: chooser.items.tickedCount
                font: PeloraTheme.tabular(PeloraTheme.body)
                color: PeloraTheme.secondary
            }
            PeloraButton {
                text: "Done"
                onClicked: chooser.done()
            }
        }
        PeloraField {
            Layout.fillWidth: true
            text: chooser.items.search
            placeholderText: "Search media"
            onTextEdited: chooser.items.search = text
            Keys.onDownPressed: grid.forceActiveFocus(Qt.TabFocusReason)
        }
        FocusScope {
            id: grid

            readonly property real narrowest: chooser.embedded ? 120 : 90
            readonly property real gap: 8
            readonly property int columns: Math.max(1, Math.floor((width - gutter + gap) / (narrowest + gap)))
            readonly property real gutter: 10 // for the scroll bar

            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true
            activeFocusOnTab: true
            Accessible.role: Accessible.List
            Accessible.name: chooser.items.title
            Keys.onPressed: event => {
                event.accepted = chooser.items.press(event.key, columns) || scroller.press(event.key);
            }

            Flickable {
                id: flickable

                anchors.fill: parent
                contentHeight: tiles.implicitHeight
                pixelAligned: true
                boundsBehavior: Flickable.StopAtBounds
                T.ScrollBar.vertical: PeloraScrollBar { }

                TileGrid {
                    id: tiles

                    readonly property real tileWidth: Math.floor((grid.width - grid.gutter + grid.gap) / grid.columns - grid.gap)

                    height: implicitHeight
                    view: flickable
                    model: chooser.items
                    columns: grid.columns
                    focusedRow: chooser.items.focusedRow
                    cell: Qt.size(tileWidth + grid.gap, (chooser.embedded ? 96 : 75) + 20 + 12)
                    delegate: MediaChooserTile {
                        items: chooser.items // qmllint disable unqualified
                        width: tiles.tileWidth // qmllint disable unqualified
                        pictureHeight: chooser.embedded ? 96 : 75 // qmllint disable unqualified
                    }
                }
            }
            WheelScroller {
                id: scroller

                view: flickable
            }
            Connections {
                target: chooser.items
                function onFocusedRowChanged() {
                    const place = tiles.place(chooser.items.focusedRow);
                    scroller.show(place.top, place.bottom);
                }
                function onSearchChanged() {
                    scroller.show(0, 0);
                }
            }
        }
    }
}
