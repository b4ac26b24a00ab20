import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui

// One of the pages that take turns in a sheet. The keyboard goes to the first field or list of the one that comes into sight, and
// can't stay behind.
ColumnLayout {
    id: page

    property Item first

    function panel(item) {
        while (item && item.parent !== T.Overlay.overlay)
            item = item.parent;
        return item;
    }
    function takeKeyboard() {
        // Somebody who steps through the buttons of the sheet by key stays there.
        const focused = Window.activeFocusItem;
        const steps = Keyboard.pressedLast() && focused instanceof T.AbstractButton && panel(focused) === panel(page);
        if (visible && first?.visible && !steps)
            first.forceActiveFocus(Qt.PopupFocusReason);
    }

    enabled: visible
    onVisibleChanged: takeKeyboard()
    Component.onCompleted: takeKeyboard()
}
