import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A field for one line of text.
T.TextField {
    id: field

    implicitWidth: 180
    implicitHeight: contentHeight + topPadding + bottomPadding
    leftPadding: 7
    rightPadding: 7
    topPadding: 4
    bottomPadding: 4
    font: PeloraTheme.body
    color: PeloraTheme.text
    selectionColor: PeloraTheme.rose
    selectedTextColor: "white"
    selectByMouse: true
    opacity: enabled ? 1 : 0.5
    Accessible.name: placeholderText

    background: PeloraFieldStyle { }

    Placeholder { field: field }
    TextMenu { field: field }
}
