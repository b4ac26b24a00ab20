import QtQuick
import Pelora.Shell
import Pelora.App

// The middle of the window: the page of its mode. Whatever is shown full size gets the keyboard, and the keys that lead on.
PageStack {
    id: workspace

    required property CentralViewModel view

    Keys.onPressed: event => event.accepted = view.fullSize && view.press(event.key, event.modifiers)

    Connections {
        target: workspace.view
        function onKeyboardAsked() {
            workspace.forceActiveFocus();
        }
        function onFullSizeChanged() {
            if (workspace.view.fullSize)
                workspace.forceActiveFocus();
        }
    }
}
