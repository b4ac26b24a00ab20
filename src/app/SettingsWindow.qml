import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.App

T.ApplicationWindow {
    id: window

    required property RootView root

    title: "Settings"
    flags: Qt.Dialog
    width: 520
    height: 430
    minimumWidth: width
    maximumWidth: width
    minimumHeight: height
    maximumHeight: height
    color: PeloraTheme.window

    WorkspaceSettings {
        anchors.fill: parent
        root: window.root
    }
    Shortcut {
        sequence: "Escape"
        onActivated: window.close()
    }
}
