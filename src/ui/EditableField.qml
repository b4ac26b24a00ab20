import QtQuick
import Pelora.Ui

// A title that can be edited where it stands. `ended` comes when the keyboard leaves it, as Return does.
PeloraField {
    id: field

    property bool lit: hover.inside

    signal ended

    leftPadding: 8
    rightPadding: activeFocus ? 8 : 25
    topPadding: 6
    bottomPadding: 6
    horizontalAlignment: TextInput.AlignLeft
    onAccepted: focus = false
    onActiveFocusChanged: {
        if (!activeFocus && !MenuWatch.open) { // its own menu gives the keyboard back
            ended();
            cursorPosition = 0;
        }
    }

    background: Rectangle {
        radius: 4
        color: PeloraTheme.control
        border.width: field.activeFocus ? 1.5 : 1
        border.color: field.activeFocus ? PeloraTheme.rose
            : field.lit ? Qt.alpha(PeloraTheme.rose, 0.6) : PeloraTheme.controlBorder

        Symbol {
            anchors.right: parent.right
            anchors.rightMargin: 7
            anchors.verticalCenter: parent.verticalCenter
            visible: !field.activeFocus
            name: "pencil"
            size: 11
            color: field.lit ? PeloraTheme.rose : PeloraTheme.secondary
        }
    }

    QuietHover { id: hover }
}
