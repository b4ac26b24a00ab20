import QtQuick
import Pelora.Gallery

// What stands before the window for one of its items.
Item {
    id: panels

    required property ItemDialogsViewModel view

    QuickLook { dialogs: panels.view }
    RenameAlert { dialogs: panels.view }
}
