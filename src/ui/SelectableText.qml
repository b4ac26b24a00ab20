import QtQuick
import Pelora.Ui

// Text that can be selected and copied, but not changed.
TextEdit {
    id: label

    readOnly: true
    selectByMouse: true
    textFormat: TextEdit.PlainText
    wrapMode: TextEdit.Wrap
    font: PeloraTheme.callout
    color: PeloraTheme.text
    selectionColor: PeloraTheme.rose
    selectedTextColor: "white"
    Accessible.role: Accessible.StaticText
    Accessible.name: text

    TextMenu { field: label }
}
