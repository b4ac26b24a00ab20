import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// What a view for many lines of plain text holds. The view scrolls after the cursor of who writes, and shows how a text begins that
// changes while nobody does.
T.TextArea {
    id: area

    required property Flickable view

    function follow() {
        if (!activeFocus)
            return;
        const end = cursorRectangle.y + cursorRectangle.height + bottomPadding - view.height;
        view.contentY = Math.max(Math.min(view.contentY, cursorRectangle.y - topPadding), end);
    }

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
    onCursorRectangleChanged: follow()
    onActiveFocusChanged: follow()
    onTextChanged: {
        if (!activeFocus)
            view.contentY = 0;
    }

    Placeholder { field: area }
    TextMenu { field: area }
}
