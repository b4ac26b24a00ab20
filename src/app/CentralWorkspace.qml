import QtQuick
import Pelora.Shell
import Pelora.Viewer
import Pelora.App

// The middle of the window: the page of its mode. Whatever is shown full size gets the keyboard, and the keys that lead on.
PageStack {
    id: workspace

    required property CentralViewModel view
    required property ResultArrivals arrivals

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
    // It covers what `AssetView` shows.
    ResultReveal {
        z: 1
        anchors.fill: parent
        anchors.leftMargin: 16
        anchors.rightMargin: 16
        anchors.topMargin: 2
        anchors.bottomMargin: 6
        arrivals: workspace.arrivals
    }
}
