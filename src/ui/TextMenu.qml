pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// The menu of a text field, on a right click or the menu key.
TapHandler {
    id: handler

    required property var field // one or many lines

    acceptedButtons: Qt.RightButton
    onTapped: {
        field.forceActiveFocus(Qt.MouseFocusReason);
        (menu.createObject(field) as ChoiceMenu).popup();
    }

    property MenuKeys keys: MenuKeys {
        target: handler.field
        onActivated: {
            const cursor = handler.field.cursorRectangle;
            (handler.menu.createObject(target) as ChoiceMenu).popup(target, cursor.x, cursor.y + cursor.height);
        }
    }
    property Component menu: Component {
        ChoiceMenu {
            id: open

            readonly property bool selected: handler.field.selectionStart !== handler.field.selectionEnd

            onClosed: destroy()

            ChoiceMenuItem {
                text: "Undo"
                keys: "Ctrl+Z"
                enabled: handler.field.canUndo
                onTriggered: handler.field.undo()
            }
            ChoiceMenuItem {
                text: "Redo"
                keys: "Ctrl+Shift+Z"
                enabled: handler.field.canRedo
                onTriggered: handler.field.redo()
            }
            ChoiceMenuLine { }
            ChoiceMenuItem {
                text: "Cut"
                keys: "Ctrl+X"
                enabled: open.selected && !handler.field.readOnly
                onTriggered: handler.field.cut()
            }
            ChoiceMenuItem {
                text: "Copy"
                keys: "Ctrl+C"
                enabled: open.selected
                onTriggered: handler.field.copy()
            }
            ChoiceMenuItem {
                text: "Paste"
                keys: "Ctrl+V"
                enabled: handler.field.canPaste
                onTriggered: handler.field.paste()
            }
            ChoiceMenuLine { }
            ChoiceMenuItem {
                text: "Select All"
                keys: "Ctrl+A"
                enabled: handler.field.length > 0
                onTriggered: handler.field.selectAll()
            }
        }
    }
}
