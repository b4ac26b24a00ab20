import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A field for text of many lines, which scrolls when it is longer than the field.
PeloraFieldStyle {
    id: field

    property alias text: area.text
    property alias placeholderText: area.placeholderText
    property alias font: area.font
    property alias readOnly: area.readOnly
    readonly property alias area: area

    implicitWidth: 280
    implicitHeight: 84
    opacity: enabled ? 1 : 0.5

    Flickable {
        id: view

        anchors.fill: parent
        anchors.margins: 1
        contentHeight: area.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height
        T.ScrollBar.vertical: PeloraScrollBar { }

        T.TextArea {
            id: area

            width: view.width
            height: Math.max(view.height, contentHeight + topPadding + bottomPadding)
            leftPadding: 6
            rightPadding: 10
            topPadding: 4
            bottomPadding: 4
            font: PeloraTheme.body
            color: PeloraTheme.text
            selectionColor: PeloraTheme.rose
            selectedTextColor: "white"
            selectByMouse: true
            wrapMode: TextEdit.Wrap
            textFormat: TextEdit.PlainText
            Accessible.name: placeholderText
            // The keyboard gets out of the field again.
            Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
            // The view follows the cursor.
            onCursorRectangleChanged: {
                const cursor = cursorRectangle;
                const end = cursor.y + cursor.height + bottomPadding - view.height;
                view.contentY = Math.max(Math.min(view.contentY, cursor.y - topPadding), end);
            }

            Placeholder { field: area }
            TextMenu { field: area }
        }
    }
}
