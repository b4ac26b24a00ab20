import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Video

ToolSheetView {
    id: sheet

    required property AddSoundViewModel view

    tool: view
    title: "Add Sound"
    message: view.message
    implicitWidth: 540
    leadingButtons: PeloraText {
        anchors.verticalCenter: parent?.verticalCenter
        width: Math.min(implicitWidth, 280)
        text: sheet.view.cost
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
    buttons: PeloraButton {
        text: sheet.view.action
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.press()
    }

    ColumnLayout {
        spacing: 14

        SegmentedPicker {
            title: "Sound"
            choices: sheet.view.sources
            selection: sheet.view.source
            onChosen: value => sheet.view.source = value
        }
        LibrarySounds {
            Layout.fillWidth: true
            visible: !sheet.view.makes
            view: sheet.view
        }
        PageLoader {
            Layout.fillWidth: true
            visible: sheet.view.makes
            page: sheet.view.makingPage
        }
    }
}
