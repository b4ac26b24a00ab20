pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Sequences

// The clips of a sequence side by side. A clip is dragged onto the one whose place it is to take.
Item {
    id: strip

    required property ClipStripViewModel view

    implicitHeight: column.height

    Column {
        id: column

        width: parent.width
        spacing: 2

        PeloraText {
            width: parent.width
            visible: strip.view.count
            text: "Click a clip to select it, then Trim Clip. Double-click also trims."
            elide: Text.ElideRight
            font.pixelSize: 10
            color: PeloraTheme.secondary
        }
        ListView {
            id: clips

            readonly property int margin: 5 // around the cards, for the frame that shows the keyboard

            x: -margin
            width: parent.width + 2 * margin
            height: 99
            spacing: 6
            leftMargin: margin
            rightMargin: margin + (strip.view.arrangeable ? tile.width + spacing : 0)
            orientation: ListView.Horizontal
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            cacheBuffer: 20000 // a card that is dragged has to stay when it gets out of sight
            keyNavigationEnabled: false
            highlightFollowsCurrentItem: false // or a click would move what is clicked
            model: strip.view.cards
            currentIndex: strip.view.selectedRow
            activeFocusOnTab: strip.view.count > 0
            Accessible.role: Accessible.List
            Accessible.name: "Clips"
            Keys.onPressed: event => {
                event.accepted = strip.view.press(event.key, event.isAutoRepeat);
                if (event.accepted && currentIndex >= 0)
                    positionViewAtIndex(currentIndex, ListView.Contain);
            }
            T.ScrollBar.horizontal: PeloraScrollBar { }

            TabScroller {
                id: scroller

                view: clips
            }
            // Most mice have but one wheel.
            WheelHandler {
                enabled: clips.contentWidth + clips.rightMargin > clips.width
                onWheel: event => scroller.scrollTo(clips.contentX - event.angleDelta.y / 2, 0)
            }

            delegate: ClipCard {
                id: card

                transform: Translate { y: clips.margin } // Qt 6.8 takes `y` for its own
                dragged: drag.card === card
                landing: drag.target !== card ? 0 : row.place < drag.card.row.place ? -1 : 1
                onPressed: clips.forceActiveFocus(Qt.MouseFocusReason)
                onSelected: strip.view.select(row.id)
                onTrimmingAsked: strip.view.trim(row.id)
                onMenuAsked: menu.openAtPointer(strip.view.menu(row.id))
                onDraggedTo: place => drag.follow(card, place)
                onDropped: drag.drop()
                onDragLost: drag.end()
                Component.onDestruction: {
                    if (drag.card === card || drag.target === card)
                        drag.end();
                }
            }
            // After the last card, with which it scrolls. A list can't make a footer in a file like this one.
            T.AbstractButton {
                id: tile

                parent: clips.contentItem
                x: clips.originX + clips.contentWidth + (strip.view.count ? clips.spacing : 0)
                y: clips.margin
                width: 64
                height: 76
                visible: strip.view.arrangeable
                focusPolicy: Qt.TabFocus
                Accessible.name: "Add clips"
                Tip.text: "Add clips"
                Keys.onReturnPressed: clicked()
                Keys.onEnterPressed: clicked()
                onClicked: strip.view.addClips()
                onDoubleClicked: {} // or the second click would meet the sheet

                background: Rectangle {
                    radius: 4
                    color: tile.down ? PeloraTheme.controlPressed : hover.inside ? PeloraTheme.controlHover : PeloraTheme.elevated

                    DashedFrame {
                        anchors.fill: parent
                        color: PeloraTheme.border
                    }
                    FocusRing {
                        anchors.margins: 0
                        visible: tile.activeFocus
                    }
                }
                contentItem: Item {
                    Symbol {
                        anchors.centerIn: parent
                        name: "plus"
                        size: 16
                    }
                }

                QuietHover { id: hover }
            }
        }
    }
    KeyboardFrame {
        parent: clips
    }
    // What is dragged follows the pointer, though not out of the strip.
    Item {
        id: drag

        property ClipCard card: null
        property ClipCard target: null // the card below the pointer

        function follow(dragged, place) {
            if (!strip.view.arrangeable)
                return;
            card = dragged;
            const pointer = clips.mapFromItem(null, place);
            x = pointer.x;
            y = pointer.y;
            aim();
        }
        function aim() {
            const below = clips.contains(Qt.point(x, y)) ? clips.itemAt(clips.contentX + x, y - clips.margin) as ClipCard : null;
            target = below !== card ? below : null;
        }
        function drop() {
            const moved = card?.row.id;
            const place = target?.row.id;
            end();
            if (moved && place)
                strip.view.move(moved, place);
        }
        function end() {
            target = null;
            card = null;
        }

        parent: clips
        visible: card
        z: 1

        AssetThumbnail {
            x: -width / 2
            y: Math.max(-drag.y, Math.min(-height / 2, clips.height - drag.y - height))
            width: 70
            height: 54
            url: drag.card?.row.thumbnail ?? ""
            type: "video"
            topRadius: 3
            bottomRadius: 3
            opacity: 0.85
        }
        // Near an end of the strip that scrolls on.
        Timer {
            readonly property real step: drag.x < 40 ? -8 : drag.x > clips.width - 40 ? 8 : 0

            interval: 16
            repeat: true
            running: drag.visible && step !== 0
            onTriggered: {
                scroller.scrollTo(clips.contentX + step, 0);
                drag.aim();
            }
        }
    }
    ChoiceMenu { id: menu }
    MenuKeys {
        target: clips
        onActivated: {
            const card = clips.currentItem as ClipCard;
            if (card)
                menu.openAt(card, 20, 20, strip.view.menu(card.row.id));
        }
    }
}
