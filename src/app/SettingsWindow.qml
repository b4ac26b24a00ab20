import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Shell
import Pelora.Upkeep
import Pelora.App

T.ApplicationWindow {
    id: window

    required property RootViewModel root
    property bool usedLast: true // and not the library window

    title: "Settings"
    flags: Qt.Dialog
    width: 520
    height: 430
    minimumWidth: width
    maximumWidth: width
    minimumHeight: height
    maximumHeight: height
    color: PeloraTheme.window
    onVisibleChanged: {
        if (visible)
            strip.takeKeyboard();
    }
    onActiveChanged: usedLast = usedLast || active

    TabStrip {
        id: strip

        anchors.horizontalCenter: parent.horizontalCenter
        y: 10
        tabs: window.root.settingsTabs.tabs
    }
    PageStack {
        anchors.fill: parent
        anchors.topMargin: strip.y + strip.height + 6
        pages: window.root.settingsTabs
    }
    // This window lies before the library window, and would hide what that has to say.
    BackupView { view: window.root.upkeep.backup }
    QuestionAlert {
        alerts: window.root.alerts
        ofSettings: true
    }
    Binding {
        target: window.root.alerts
        property: "inSettings"
        value: window.visible && window.usedLast
    }
    Connections {
        target: window.transientParent
        function onActiveChanged() {
            if (window.transientParent.active)
                window.usedLast = false;
        }
    }
    Shortcut {
        sequence: "Escape"
        onActivated: window.close()
    }
}
