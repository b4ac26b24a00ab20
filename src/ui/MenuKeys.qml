import QtQuick

// The keys that open the context menu of `target` while that has the keyboard.
Shortcut {
    required property Item target

    sequences: ["Menu", "Shift+F10"]
    enabled: target.activeFocus
}
