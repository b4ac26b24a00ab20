import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Gallery

// The gallery: tiles side by side, or what it says without any.
FocusScope {
    id: gallery

    required property GalleryViewModel view
    readonly property int columns: view.columns(width, view.tileSize)

    clip: true
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: `Media, ${tiles.count} in all`
    Keys.onPressed: event => {
        event.accepted = view.press(event.key, event.modifiers, columns, event.isAutoRepeat) || scroller.press(event.key);
    }

    MouseArea {
        anchors.fill: parent
        onPressed: gallery.forceActiveFocus(Qt.MouseFocusReason)
        onClicked: gallery.view.clickBeside()
    }
    UprightFlickable {
        id: flickable

        anchors.fill: parent
        contentHeight: tiles.height + 28
        visible: !gallery.view.notice.title && !gallery.view.notice.welcomes
        pixelAligned: true

        TileGrid {
            id: tiles

            readonly property real tileWidth: Math.floor(Math.min((gallery.width - 28 - 10 * (gallery.columns - 1)) / gallery.columns, 1.8 * gallery.view.tileSize))

            x: 14
            y: 14
            height: implicitHeight - 16
            view: flickable
            model: gallery.view.items
            columns: gallery.columns
            focusedRow: gallery.view.focusedRow
            cell: Qt.size(tileWidth + 10, Math.round(tileWidth / 1.2) + 50 + 16)
            // The linter takes a component of our own grid for one that can't see the ids around it.
            delegate: AssetTile {
                view: gallery.view // qmllint disable unqualified
                width: tiles.tileWidth // qmllint disable unqualified
                height: implicitHeight
            }
            otherRole: "isCard"
            otherDelegate: JobTile {
                view: gallery.view // qmllint disable unqualified
                scrolled: flickable // qmllint disable unqualified
                hasKeyboard: gallery.activeFocus // qmllint disable unqualified
                width: tiles.tileWidth // qmllint disable unqualified
            }
        }
    }
    WheelScroller {
        id: scroller

        view: flickable
    }
    Connections {
        target: gallery.view
        function onBeganAnew() {
            scroller.show(0, 0);
        }
        function onReached(row) {
            const place = tiles.place(row);
            scroller.show(place.top, place.bottom - 16 + 28);
        }
    }
    ChoiceMenu { id: menu }
    MenuKeys {
        target: gallery
        onActivated: {
            const choices = gallery.view.focusedMenu();
            if (choices.length === 0)
                return;
            const place = tiles.place(gallery.view.focusedRow);
            scroller.show(place.top, place.bottom - 16 + 28);
            menu.openAt(tiles, place.x + place.width / 2, place.y + place.height / 2, choices);
        }
    }
    KeyboardFrame { }
    FileDropArea {
        enabled: !gallery.view.dragging // a slip of the mouse moves nothing
        onReceived: files => gallery.view.receive(files)
    }
    GettingStartedView {
        anchors.centerIn: parent
        width: parent.width
        height: Math.min(implicitHeight, parent.height)
        visible: gallery.view.notice.welcomes
        view: gallery.view.gettingStarted
    }
    Column {
        anchors.centerIn: parent
        visible: gallery.view.notice.title
        spacing: 14

        QuietEmptyState {
            anchors.horizontalCenter: parent.horizontalCenter
            title: gallery.view.notice.title
            message: gallery.view.notice.message
            rose: gallery.view.notice.rose
        }
        PeloraButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: gallery.view.notice.offersImport
            text: "Import Media…"
            onClicked: gallery.view.importMedia()
        }
    }
}
