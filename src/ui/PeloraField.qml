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
    // A text that changes while nobody writes in it is read from its start. Who comes by a key goes on at its end, unless a menu or
    // another window only gives the keyboard back.
    onTextChanged: {
        if (!activeFocus && !MenuWatch.open) // its own menu gives the keyboard back
            cursorPosition = 0;
    }
    onActiveFocusChanged: {
        const byTab = focusReason === Qt.TabFocusReason || focusReason === Qt.BacktabFocusReason;
        if (activeFocus && (byTab || focusReason === Qt.OtherFocusReason))
            cursorPosition = length;
    }

    background: PeloraFieldStyle { }

    Placeholder { field: field }
    TextMenu { field: field }
}
