import QtQuick
import Pelora.Ui

// Why the application ends as it starts, for whoever has clicked on its icon and sees no terminal.
Window {
    id: window

    required property string reason

    title: "Can’t start" // the name of the application follows
    width: 480
    height: 220
    visible: true
    color: PeloraTheme.window

    Alert {
        title: "Pelora Studio can’t start"
        message: window.reason
        visible: true
        onClosed: window.close()

        PeloraButton {
            text: "OK"
            prominent: true
            shortcut: "Return"
            onClicked: window.close()
        }
    }
}
