pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.References

// The references that can be mentioned, at the "@" that was just typed. The keyboard stays with the text: who types on wants no
// more than an "@".
T.Popup {
    id: menu

    required property PlainTextArea area
    required property EditedText content
    property Mentions mentions // none: no menu
    property int position // of the "@"
    property int current // the row that Return chooses, or -1

    // The text has changed.
    function follow() {
        const cursor = area.cursorPosition;
        if (!mentions || !area.activeFocus || area.preeditText || area.selectedText || !content.beginsMention(cursor)) {
            close();
            return;
        }
        position = cursor - 1;
        view.contentY = 0;
        offer();
        current = rows.next(-1, 1);
        pointer.last = Qt.point(0, 0);
        open();
    }
    function offer() {
        rows.offer(mentions);
        implicitWidth = Math.max(180, rows.widest(PeloraTheme.callout)) + 36;
        place();
    }
    function place() {
        const window = T.Overlay.overlay;
        const sign = area.positionToRectangle(position);
        const above = area.mapToItem(window, 0, sign.y).y - margins - 2;
        const below = window.height - margins - area.mapToItem(window, 0, sign.y + sign.height).y - 2;
        const under = implicitHeight <= below || below > above;
        width = Math.min(implicitWidth, window.width - 2 * margins);
        height = Math.min(implicitHeight, under ? below : above);
        x = sign.x;
        y = under ? sign.y + sign.height + 2 : sign.y - height - 2;
    }
    // True when the key was for the menu.
    function press(key) {
        if (!visible)
            return false;
        if (key === Qt.Key_Down)
            step(1);
        else if (key === Qt.Key_Up)
            step(-1);
        else if (key === Qt.Key_Return || key === Qt.Key_Enter)
            choose(current);
        else if (key === Qt.Key_Escape)
            close();
        else
            return false;
        return true;
    }
    function step(by) {
        current = rows.next(current, by);
        const place = tiles.place(current);
        view.contentY = Math.max(Math.min(view.contentY, place.top), place.bottom - view.height);
    }
    function choose(row) {
        close();
        const text = row < 0 ? "" : mentions.textFor(rows.at(row));
        if (text)
            content.replace(position, 1, text);
    }

    // Most of the work is done before the menu opens for the first time.
    Component.onCompleted: {
        offer();
        tiles.ensurePolished();
    }

    parent: area
    implicitHeight: tiles.implicitHeight + topPadding + bottomPadding
    padding: 5
    margins: 6
    focus: false
    closePolicy: T.Popup.CloseOnPressOutside
    background: PeloraPresented { }
    contentItem: Flickable {
        id: view

        contentHeight: tiles.implicitHeight
        interactive: contentHeight > height
        clip: interactive
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: PeloraScrollBar { }

        TileGrid {
            id: tiles

            function rowAt(y) {
                return Math.floor(y / cell.height);
            }

            width: view.width
            height: implicitHeight
            view: view
            model: MentionRows { id: rows }
            cell: Qt.size(width, 28)
            delegate: MentionRow {
                required property int row

                width: tiles.width
                Accessible.onPressAction: menu.choose(row)
            }
            otherRole: "heading"
            otherDelegate: Item {
                id: heading

                required property int row
                required property string title

                width: tiles.width
                height: 28

                Rectangle {
                    x: 8
                    width: parent.width - 16
                    height: 1
                    visible: heading.row
                    color: PeloraTheme.border
                }
                MenuHeading {
                    width: parent.width
                    anchors.bottom: parent.bottom
                    title: heading.title
                    elide: Text.ElideRight
                }
            }

            Rectangle {
                y: menu.current * tiles.cell.height
                width: tiles.width
                height: tiles.cell.height
                visible: menu.current >= 0
                radius: 4
                color: PeloraTheme.selection
            }
            MouseArea {
                anchors.fill: parent
                onClicked: mouse => {
                    const row = tiles.rowAt(mouse.y);
                    if (rows.canChoose(row))
                        menu.choose(row);
                }
            }
            HoverHandler {
                id: pointer

                property point last

                // A pointer that just rests where the menu opens chooses nothing.
                onPointChanged: {
                    const now = point.scenePosition;
                    const row = tiles.rowAt(point.position.y);
                    if (last.x && last !== now && rows.canChoose(row))
                        menu.current = row;
                    last = now;
                }
            }
        }
    }

    Connections {
        target: menu.area

        function onCursorPositionChanged() {
            if (menu.area.cursorPosition !== menu.position + 1)
                menu.close();
        }
        function onActiveFocusChanged() {
            if (!menu.area.activeFocus)
                menu.close();
        }
    }
}
