import QtQuick
import Pelora.Ui
import Pelora.App

// Asks for the name of a project.
Sheet {
    id: sheet

    required property ProjectSheetViewModel view

    title: view.title
    message: view.message
    visible: view.open
    onAboutToShow: {
        field.forceActiveFocus(Qt.PopupFocusReason);
        field.selectAll();
    }
    onClosed: {
        if (view.open)
            view.cancel();
    }

    leadingButtons: PeloraButton {
        text: "Cancel"
        shortcut: "Escape"
        onClicked: sheet.view.cancel()
    }
    buttons: PeloraButton {
        text: sheet.view.action
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.complete
        onClicked: sheet.view.submit()
    }

    PeloraField {
        id: field

        text: sheet.view.name
        placeholderText: "Project name"
        onTextEdited: sheet.view.name = text
        onAccepted: sheet.view.submit() // while the button can't
    }
}
