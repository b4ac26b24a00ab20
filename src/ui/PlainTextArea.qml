import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// What a view for many lines of plain text holds. The view scrolls after the cursor.
T.TextArea {
    id: area

    required property Flickable view

    width: view.width
    height: Math.max(view.height, contentHeight + topPadding + bottomPadding)
    color: PeloraTheme.text
    selectionColor: PeloraTheme.rose
    selectedTextColor: "white"
    selectByMouse: true
    wrapMode: TextEdit.Wrap
    textFormat: TextEdit.PlainText
    // The keyboard gets out of the field again.
    Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    onCursorRectangleChanged: {
        const end = cursorRectangle.y + cursorRectangle.height + bottomPadding - view.height;
        view.contentY = Math.max(Math.min(view.contentY, cursorRectangle.y - topPadding), end);
    }

    Placeholder { field: area }
    TextMenu { field: area }
}
