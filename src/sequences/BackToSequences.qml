import Pelora.Ui
import Pelora.Sequences

// Leads from the editor to the sequences.
PlainButton {
    required property SequenceEditorViewModel view

    symbol: "chevron.left"
    text: "Sequences"
    tip: "Back to Sequences"
    color: PeloraTheme.rose
    onClicked: view.goBack()
}
