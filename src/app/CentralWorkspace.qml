import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Gallery
import Pelora.Viewer
import Pelora.App

// The middle of the window: the page of its mode. It gets the keyboard when the user opens something in it, and when what had the
// keyboard in the window is gone. Whatever is shown full size gets the keys that lead on, and those that an item has in the gallery.
PageStack {
    id: workspace

    required property CentralViewModel view
    required property ResultArrivals arrivals
    required property GalleryViewModel gallery
    readonly property int current: pages.current

    // For the page, and not for the button in it that had the keyboard the last time: that may be out of sight, and cost something.
    function takeKeyboard() {
        forceActiveFocus();
        leaveButton();
    }
    function leaveButton() {
        const item = Window.activeFocusItem;
        if (activeFocus && (item instanceof PeloraButton || item instanceof PlainButton))
            item.focus = false;
    }

    // The new page has the keyboard only once all have heard of the change.
    onCurrentChanged: Qt.callLater(leaveButton) // qmllint disable

    Keys.onPressed: event => {
        event.accepted = view.fullSize && (view.press(event.key, event.modifiers)
            || event.key === Qt.Key_Delete && gallery.press(event.key, event.modifiers, 1, event.isAutoRepeat));
    }

    ChoiceMenu { id: menu }
    MenuKeys {
        target: workspace
        enabled: target.activeFocus && workspace.view.position // of an item, not of a job
        onActivated: menu.openAt(workspace, workspace.width / 2, workspace.height / 2, workspace.gallery.focusedMenu())
    }
    TapHandler {
        acceptedButtons: Qt.RightButton
        enabled: workspace.view.position
        onTapped: menu.openAtPointer(workspace.gallery.focusedMenu())
    }

    Connections {
        target: workspace.view
        function onKeyboardAsked() {
            workspace.takeKeyboard();
        }
    }
    Connections {
        target: Keyboard
        enabled: workspace.visible
        function onLost() {
            if (workspace.Window.active)
                workspace.takeKeyboard();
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
