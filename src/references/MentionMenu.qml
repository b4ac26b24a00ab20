pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.References

// The references that can be mentioned, at the "@" that was just typed. The keyboard stays with the text: who types on wants no
// more than an "@".
T.Popup {
    id: menu

    required property PlainTextArea area
    required property EditedText content
    property Mentions mentions // none: no menu
    property int position // of the "@"
    property var rows: []

    // The text has changed.
    function follow() {
        const cursor = area.cursorPosition;
        if (!mentions || !area.activeFocus || area.inputMethodComposing || area.selectedText || !content.beginsMention(cursor)) {
            close();
            return;
        }
        position = cursor - 1;
        rows = mentions.offered();
        list.currentIndex = -1;
        step(1);
        list.positionViewAtBeginning();
        place();
        open();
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
            choose(rows[list.currentIndex]);
        else if (key === Qt.Key_Escape)
            close();
        else
            return false;
        return true;
    }
    function step(by) {
        let index = list.currentIndex + by;
        while (rows[index] && !rows[index].enabled)
            index += by;
        if (rows[index])
            list.currentIndex = index;
    }
    function choose(mention) {
        close();
        const text = mention ? mentions.textFor(mention) : "";
        if (text)
            content.replace(position, 1, text);
    }

    parent: area
    implicitWidth: Math.max(180, ...rows.map(row => metrics.advanceWidth(row.title) + (row.saved ? 30 : 0))) + 36
    implicitHeight: rows.length * 28 + topPadding + bottomPadding
    height: 0 // until place() fits it into the window: a list that is higher would make thousands of rows
    padding: 5
    margins: 6
    focus: false
    closePolicy: T.Popup.CloseOnPressOutside
    background: PeloraPresented { }
    contentItem: ListView {
        id: list

        model: menu.rows
        highlightMoveDuration: 0
        interactive: contentHeight > height
        clip: interactive
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: PeloraScrollBar { }

        delegate: Item {
            id: row

            required property var modelData
            required property int index

            width: ListView.view.width
            height: 28

            Rectangle {
                x: 8
                width: parent.width - 16
                height: 1
                visible: row.modelData.heading && row.index
                color: PeloraTheme.border
            }
            MenuHeading {
                width: parent.width
                anchors.bottom: parent.bottom
                visible: row.modelData.heading
                title: row.modelData.title
                elide: Text.ElideRight
            }
            MenuRow {
                anchors.fill: parent
                leftPadding: row.modelData.saved ? 38 : 8
                visible: !row.modelData.heading
                enabled: row.modelData.enabled
                text: row.modelData.title
                lit: row.ListView.isCurrentItem
                focusPolicy: Qt.NoFocus
                onClicked: menu.choose(row.modelData)

                AssetThumbnail {
                    id: picture

                    x: 8
                    y: 3
                    width: 22
                    height: 22
                    visible: url != ""
                    type: "image"
                    url: row.modelData.picture
                }
            }
            HoverHandler {
                property point last

                // A pointer that just rests where the menu opens chooses nothing.
                onPointChanged: {
                    const now = point.scenePosition;
                    if (last.x && last !== now && row.modelData.enabled)
                        list.currentIndex = row.index;
                    last = now;
                }
            }
        }
    }

    FontMetrics {
        id: metrics

        font: PeloraTheme.callout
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
