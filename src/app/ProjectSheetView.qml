import QtQuick
import Pelora.Ui
import Pelora.App

// Asks for the name of a project.
Sheet {
    id: view

    required property ProjectSheetViewModel sheet

    implicitWidth: 380
    visible: sheet.open
    onAboutToShow: {
        field.forceActiveFocus(Qt.PopupFocusReason);
        field.selectAll();
    }
    onClosed: {
        if (sheet.open)
            sheet.cancel();
    }

    Column {
        spacing: 14

        Text {
            text: view.sheet.title
            font.pixelSize: 18
            font.weight: Font.Medium
            color: PeloraTheme.text
        }
        Text {
            width: parent.width
            visible: text
            text: view.sheet.message
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
        PeloraField {
            id: field

            width: parent.width
            text: view.sheet.name
            placeholderText: "Project name"
            onTextEdited: view.sheet.name = text
            onAccepted: view.sheet.submit() // while the button can't
        }
        Item {
            width: parent.width
            height: create.height + 4

            PeloraButton {
                anchors.bottom: parent.bottom
                text: "Cancel"
                shortcut: "Escape"
                onClicked: view.sheet.cancel()
            }
            PeloraButton {
                id: create

                anchors.bottom: parent.bottom
                anchors.right: parent.right
                text: view.sheet.action
                prominent: true
                shortcut: "Return"
                enabled: view.sheet.complete
                onClicked: view.sheet.submit()
            }
        }
    }
}
