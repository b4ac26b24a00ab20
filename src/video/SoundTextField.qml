import QtQuick
import Pelora.Ui
import Pelora.References

// A text from which a sound is made. What others write into it is a step of its own Undo.
PeloraFieldStyle {
    id: field

    property alias text: editor.text
    property alias placeholderText: editor.placeholderText
    property alias spoken: editor.spoken
    readonly property alias editor: editor
    property real leastHeight: 0
    property real maxHeight: 54

    signal submitted

    implicitHeight: Math.max(leastHeight, editor.implicitHeight) + 10

    ComposerTextEditor {
        id: editor

        anchors.fill: parent
        anchors.margins: 5
        anchors.leftMargin: 7
        fontSize: PeloraTheme.body.pixelSize
        maxHeight: field.maxHeight
        returnSubmits: true
        onSubmitted: field.submitted()
    }
}
