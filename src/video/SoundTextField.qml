import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.References

// A text from which a sound is made. What others write into it is a step of its own Undo.
PeloraFieldStyle {
    id: field

    property alias text: editor.text
    property alias placeholderText: editor.placeholderText
    property alias spoken: editor.spoken
    property real leastHeight: 0
    property real maxHeight: 54

    signal submitted

    // Somebody who steps through the buttons with the keyboard stays there.
    function takeKeyboard() {
        if (!Keyboard.pressedLast() || !(Window.activeFocusItem instanceof T.AbstractButton))
            editor.forceActiveFocus(Qt.PopupFocusReason);
    }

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
