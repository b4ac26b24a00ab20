import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Shell
import Pelora.Composer
import Pelora.Audio
import Pelora.App

T.ApplicationWindow {
    id: window

    required property RootViewModel root
    property bool arriving: false // it fades in

    title: "Pelora Studio"
    width: 1360
    height: 880
    minimumWidth: 1000
    minimumHeight: 660
    color: PeloraTheme.window
    menuBar: LibraryMenuBar { commands: window.root.commands }

    ColumnLayout {
        anchors.fill: parent
        visible: window.root.chooser.hasWorkspace
        spacing: 0

        LibraryView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            root: window.root
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: PeloraTheme.border
        }
        // Both live on while the other one shows: their fields know what can be undone.
        ComposerView {
            Layout.fillWidth: true
            visible: !window.root.audioComposer.composingAudio
            composer: window.root.composer
        }
        AudioComposerView {
            Layout.fillWidth: true
            visible: window.root.audioComposer.composingAudio
            audio: window.root.audioComposer
        }
    }
    WelcomeView {
        anchors.fill: parent
        visible: !window.root.chooser.hasWorkspace && !window.root.chooser.restoring
        chooser: window.root.chooser
    }
    // A large library may take longer than the splash stays.
    Column {
        anchors.centerIn: parent
        visible: window.root.chooser.restoring
        spacing: 12

        Spinner { anchors.horizontalCenter: parent.horizontalCenter }
        PeloraText {
            text: "Opening your workspace…"
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }

    NumberAnimation {
        targets: [window.contentItem, window.menuBar]
        property: "opacity"
        from: 0
        to: 1
        duration: 350
        running: window.arriving
    }
    Announcements { announcer: window.root.announcer }
    FileChooserView { chooser: window.root.files }
    SheetHost { sheets: window.root.sheets }
    QuestionAlert { alerts: window.root.alerts }
}
