import QtQuick
import Pelora.Ui
import Pelora.References

// A text of a film, with the @names of saved references.
PeloraFieldStyle {
    id: field

    property alias text: editor.text
    property alias placeholderText: editor.placeholderText
    property alias mentions: editor.mentions
    property alias maxHeight: editor.maxHeight
    property alias fontSize: editor.fontSize
    property real leastHeight: 0

    signal keyboardLeft // a menu only borrows it

    function takeKeyboard() {
        editor.forceActiveFocus(Qt.OtherFocusReason);
    }

    implicitHeight: Math.max(leastHeight, editor.implicitHeight + 12)
    opacity: enabled ? 1 : 0.5
    border.width: editor.activeFocus ? 1.5 : 1
    border.color: editor.activeFocus ? PeloraTheme.rose : PeloraTheme.controlBorder

    ComposerTextEditor {
        id: editor

        anchors.fill: parent
        anchors.margins: 6
        anchors.leftMargin: 7
        spoken: placeholderText
        onActiveFocusChanged: {
            if (!activeFocus && !MenuWatch.open)
                field.keyboardLeft();
        }
    }
}
