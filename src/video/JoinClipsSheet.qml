import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Audio
import Pelora.Video

ToolSheetView {
    id: sheet

    required property JoinClipsViewModel view

    tool: view
    title: "Join Clips"
    message: view.message
    implicitWidth: 540
    leadingButtons: PeloraText {
        anchors.verticalCenter: parent?.verticalCenter
        text: sheet.view.summary
        color: PeloraTheme.secondary
    }
    buttons: PeloraButton {
        text: "Join Clips"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.join()
    }

    Column {
        spacing: 14

        JoinList {
            width: parent.width
            view: sheet.view
            mostHeight: 320
        }
        PeloraCheckbox {
            visible: sheet.view.continuing
            text: "Leave out the repeated frame where a clip continues the one before"
            tip: "A continued clip starts on the frame the clip before it ended on. Leaving it out keeps the cut from pausing."
            checked: sheet.view.smooth
            onToggled: sheet.view.smooth = checked
        }
    }
}
