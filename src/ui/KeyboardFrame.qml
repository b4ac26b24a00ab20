import QtQuick
import Pelora.Ui

// Shows that Tab has brought the keyboard to the list, grid or page in which it stands, and not to a button there.
FocusRing {
    readonly property Item focused: Window.activeFocusItem

    anchors.margins: 2
    visible: parent.activeFocus && Keyboard.tabbed && (focused === parent || !focused.activeFocusOnTab)
}
