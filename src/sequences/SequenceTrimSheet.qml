import Pelora.Ui
import Pelora.Shell
import Pelora.Video
import Pelora.Sequences

ToolSheetView {
    id: sheet

    required property SequenceTrimViewModel view

    tool: view
    title: "Trim in Sequence"
    message: "Choose the part of this clip that plays in the sequence. The clip itself is left as it is."
    implicitWidth: 620
    leadingButtons: PeloraButton {
        text: "Use Whole Clip"
        enabled: sheet.view.length > 0
        onClicked: sheet.view.useWholeClip()
    }
    buttons: PeloraButton {
        text: "Done"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.save()
    }

    ClipTrimmer { view: sheet.view }
}
