import QtQuick
import Pelora.Ui
import Pelora.App

// Asks for the name of a project.
Sheet {
    id: view

    required property ProjectSheetViewModel sheet

    title: sheet.title
    message: sheet.message
    visible: sheet.open
    onAboutToShow: {
        field.forceActiveFocus(Qt.PopupFocusReason);
        field.selectAll();
    }
    onClosed: {
        if (sheet.open)
            sheet.cancel();
    }

    leadingButtons: PeloraButton {
        text: "Cancel"
        shortcut: "Escape"
        onClicked: view.sheet.cancel()
    }
    buttons: PeloraButton {
        text: view.sheet.action
        prominent: true
        shortcut: "Return"
        enabled: view.sheet.complete
        onClicked: view.sheet.submit()
    }

    PeloraField {
        id: field

        text: view.sheet.name
        placeholderText: "Project name"
        onTextEdited: view.sheet.name = text
        onAccepted: view.sheet.submit() // while the button can't
    }
}
