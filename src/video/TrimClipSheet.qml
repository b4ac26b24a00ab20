import Pelora.Ui
import Pelora.Shell
import Pelora.Video

ToolSheetView {
    id: sheet

    required property TrimClipViewModel view

    tool: view
    title: "Trim Clip"
    implicitWidth: 620
    leadingButtons: PeloraButton {
        text: "Play Selection"
        symbol: "play.fill"
        enabled: sheet.view.length > 0
        onClicked: sheet.view.play()
    }
    buttons: PeloraButton {
        text: "Save Trimmed Clip"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.save()
    }

    ClipTrimmer { view: sheet.view }
}
