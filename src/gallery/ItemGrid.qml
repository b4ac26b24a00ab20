import QtQuick
import Pelora.Ui
import Pelora.Gallery

// Items of the library side by side, to choose from with the pointer or the keyboard.
FocusScope {
    id: grid

    required property ItemList items
    required property string title // for assistive technology
    required property real narrowest // that a tile may be
    required property real tileHeight
    required property Component delegate // a tile, as wide as `tileWidth`
    property real rowGap: gap
    readonly property real contentHeight: tiles.implicitHeight - rowGap

    readonly property real gap: 8
    readonly property real gutter: 10 // for the scroll bar
    readonly property int columns: Math.max(1, Math.floor((width - gutter + gap) / (narrowest + gap)))
    readonly property real tileWidth: Math.floor((width - gutter + gap) / columns - gap)

    function showTop() {
        scroller.show(0, 0);
    }

    clip: true
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: `${title}, ${tiles.count} in all`
    Keys.onPressed: event => event.accepted = items.press(event.key, columns) || scroller.press(event.key)

    UprightFlickable {
        id: flickable

        anchors.fill: parent
        contentHeight: tiles.implicitHeight
        pixelAligned: true

        TileGrid {
            id: tiles

            height: implicitHeight
            view: flickable
            model: grid.items
            columns: grid.columns
            delegate: grid.delegate
            focusedRow: grid.items.focusedRow
            cell: Qt.size(grid.tileWidth + grid.gap, grid.tileHeight + grid.rowGap)
        }
    }
    WheelScroller {
        id: scroller

        view: flickable
    }
    Connections {
        target: grid.items
        function onSightAsked() {
            const place = tiles.place(grid.items.focusedRow);
            scroller.show(place.top, place.bottom);
        }
    }
}
