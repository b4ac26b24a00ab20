import QtQuick
import Pelora.Ui
import Pelora.Gallery

// Asks for the new name of an item.
Alert {
    id: alert

    required property ItemDialogsViewModel dialogs

    title: "Rename"
    message: "The file in your workspace folder is renamed too."
    visible: dialogs.renaming
    fields: PeloraField {
        id: field

        placeholderText: "Name"
    }
    onAboutToShow: {
        field.text = dialogs.name;
        field.forceActiveFocus(Qt.PopupFocusReason);
        field.selectAll();
    }
    onClosed: {
        if (dialogs.renaming)
            dialogs.cancelRename();
    }

    PeloraButton {
        text: "Cancel"
        onClicked: alert.dialogs.cancelRename()
    }
    PeloraButton {
        text: "Rename"
        prominent: true
        shortcut: "Return"
        onClicked: alert.dialogs.rename(field.text)
    }
}
