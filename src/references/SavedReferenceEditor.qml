import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery
import Pelora.References

// Makes or changes a saved reference.
Sheet {
    id: sheet

    required property SavedReferenceEditorViewModel view

    title: view.title
    failure: view.error
    visible: view.open
    padding: 18
    spacing: 12
    onAboutToShow: {
        name.forceActiveFocus(Qt.PopupFocusReason);
        name.selectAll();
    }
    onClosed: view.cancel()

    leadingButtons: PeloraButton {
        text: "Cancel"
        shortcut: "Escape"
        onClicked: sheet.view.cancel()
    }
    buttons: PeloraButton {
        text: "Save"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.complete
        onClicked: sheet.view.save()
    }

    ColumnLayout {
        spacing: 12

        PeloraField {
            id: name

            Layout.fillWidth: true
            text: sheet.view.name
            placeholderText: "Name, e.g. Rose Bottle"
            onTextEdited: sheet.view.name = text
        }
        PeloraText {
            Layout.fillWidth: true
            text: sheet.view.mention
            elide: Text.ElideRight
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
        GridLayout {
            columns: 2
            columnSpacing: 8
            rowSpacing: 8

            PeloraText { text: "Type" }
            DropdownButton {
                text: sheet.view.kind
                Accessible.name: "Type: " + text
                onOpening: choices = sheet.view.kinds()
            }
            PeloraText { text: "Available in" }
            DropdownButton {
                Layout.maximumWidth: 260
                text: sheet.view.scope
                Accessible.name: "Available in: " + text
                onOpening: choices = sheet.view.scopes()
            }
        }
        PeloraField {
            Layout.fillWidth: true
            text: sheet.view.subject
            placeholderText: "What it shows, e.g. a round coffee tin"
            onTextEdited: sheet.view.subject = text
        }
        PeloraText {
            Layout.fillWidth: true
            text: sheet.view.hint
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
        PeloraTextArea {
            id: notes

            Layout.fillWidth: true
            implicitHeight: Math.max(2, Math.min(3, area.lineCount)) * 16 + 10
            text: sheet.view.notes
            placeholderText: "Notes (not sent to models)"
            onTextChanged: sheet.view.notes = text
        }
        RowLayout {
            PeloraText {
                Layout.fillWidth: true
                text: sheet.view.imageCount
                font: PeloraTheme.callout
            }
            PeloraButton {
                text: "Choose Images"
                onClicked: choosing.visible ? choosing.close() : choosing.open()

                Popover {
                    id: choosing

                    title: sheet.view.chooser.title
                    padding: 0

                    MediaChooser {
                        items: sheet.view.chooser
                        onDone: choosing.close()
                    }
                }
            }
        }
        ReferenceImages {
            Layout.fillWidth: true
            view: sheet.view
        }
    }
}
