import QtQuick
import Pelora.Ui
import Pelora.Preview

// The picture of a player with its controls, in its place or on the whole screen. It pauses the player when it goes.
FocusScope {
    id: view

    property Player player
    property string name // of the file, for those who hear it
    property bool large: false // the controls float, and it answers `peloraVideoFullScreen`
    property bool bare: false // a large one has no controls until the mouse moves over it or the clip ends
    property url poster // seen until the first frame is there

    property bool filling: false // the screen
    property bool awake: false // it has had controls
    readonly property bool floating: large || filling

    // For the picture, and not for the control that had the keyboard the last time
    function takeKeyboard() {
        surface.focus = true;
        focus = true;
    }

    Component.onCompleted: awake = !(large && bare)
    Component.onDestruction: player?.pause()
    onVisibleChanged: {
        if (!visible) {
            filling = false;
            player?.pause();
        }
    }

    Connections {
        target: Players
        enabled: view.large && view.visible
        function onPeloraVideoFullScreen() {
            view.filling = !view.filling;
        }
    }
    Connections {
        target: view.player
        function onEnded() {
            view.awake = true;
        }
    }
    Window {
        id: screen

        title: "Pelora Studio"
        width: view.Screen.width
        height: view.Screen.height
        color: "black"
        onClosing: view.filling = false
    }
    onFillingChanged: {
        if (filling) {
            // It fills the screen on which it opens.
            screen.x = view.Screen.virtualX;
            screen.y = view.Screen.virtualY;
            screen.showFullScreen();
            screen.requestActivate();
        } else {
            screen.hide();
            view.Window.window?.requestActivate();
        }
        surface.parent = filling ? screen.contentItem : view;
        surface.forceActiveFocus();
    }

    Rectangle {
        id: surface

        anchors.fill: parent
        color: "black"
        focus: true
        activeFocusOnTab: view.large
        Accessible.role: Accessible.Grouping
        Accessible.name: "Clip"
        Accessible.description: view.name
        Keys.onPressed: event => {
            const plain = !(event.modifiers & (Qt.ControlModifier | Qt.AltModifier | Qt.MetaModifier));
            const leaves = view.filling && (event.key === Qt.Key_Escape || event.key === Qt.Key_F);
            event.accepted = plain && (leaves || event.key === Qt.Key_Space);
            if (!event.accepted || event.isAutoRepeat)
                return;
            if (leaves)
                view.filling = false;
            else
                view.player?.toggle();
        }

        AssetThumbnail {
            anchors.fill: parent
            visible: !picture.drawn && !failure.visible && String(view.poster)
            url: view.poster
            type: "video"
            fit: true
            clear: true
        }
        PlayerPicture {
            id: picture

            anchors.fill: parent
            opacity: failure.visible ? 0 : 1
            player: view.player
        }
        PlayerFailure {
            id: failure

            player: view.player
        }
        KeyboardFrame { anchors.margins: -4 }
        MouseArea {
            // Where the pointer was in the window. Entering is no move, nor is a view that moves below a resting pointer.
            property point last

            anchors.fill: parent
            hoverEnabled: true
            cursorShape: view.filling && !controls.wanted ? Qt.BlankCursor : Qt.ArrowCursor
            onEntered: last = mapToItem(null, mouseX, mouseY)
            onPositionChanged: mouse => {
                const now = mapToItem(null, mouse.x, mouse.y);
                if (Math.abs(now.x - last.x) + Math.abs(now.y - last.y) < 3)
                    return;
                last = now;
                view.awake = view.awake || surface.Window.active;
                moved.restart();
            }
            onPressed: surface.forceActiveFocus(Qt.MouseFocusReason)
        }
        Timer {
            id: moved

            interval: 2500
        }
        PlayerControls {
            id: controls

            readonly property bool wanted: view.awake && (!view.floating || !view.player?.playing || moved.running || inUse)

            anchors.horizontalCenter: parent.horizontalCenter
            anchors.bottom: parent.bottom
            anchors.bottomMargin: view.floating ? 18 : 0
            width: view.floating ? Math.min(parent.width - 32, 560) : parent.width
            height: view.floating ? 44 : 34
            radius: view.floating ? 10 : 0
            border.width: view.floating ? 1 : 0
            border.color: Qt.rgba(1, 1, 1, 0.12)
            visible: opacity > 0
            opacity: wanted ? 1 : 0
            player: view.player
            filling: view.filling
            onFullScreenAsked: view.filling = !view.filling

            Behavior on opacity {
                enabled: !PeloraTheme.reduceMotion && picture.drawn

                NumberAnimation { duration: 180 }
            }
        }
    }
}
