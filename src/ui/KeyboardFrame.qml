import QtQuick
import Pelora.Ui

// Shows that Tab has brought the keyboard to the list or grid in which it stands.
FocusRing {
    anchors.margins: 2
    visible: parent.activeFocus && Keyboard.tabbed
}
