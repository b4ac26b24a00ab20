import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Reports

// What can be chosen for an export.
ColumnLayout {
    id: form

    required property ExportViewModel view

    component Note: PeloraText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }

    spacing: 12

    RowLayout {
        spacing: 10

        PeloraText { text: "Format" }
        SegmentedPicker {
            enabled: form.view.convertible
            title: "Format"
            choices: form.view.formats
            selection: form.view.format
            onChosen: value => form.view.format = value
        }
    }
    Note {
        visible: !form.view.convertible
        text: "Video and audio are copied in their original format."
    }
    ColumnLayout {
        visible: form.view.converting
        spacing: 8

        PeloraCheckbox {
            text: "Resize to fit"
            checked: form.view.resize
            onToggled: form.view.resize = checked
        }
        RowLayout {
            visible: form.view.resize
            spacing: 10

            PeloraText { text: "Longest edge" }
            SegmentedPicker {
                title: "Longest edge"
                choices: form.view.edges
                selection: form.view.edge
                onChosen: value => form.view.edge = value
            }
        }
        Note {
            visible: form.view.resize
            text: "Preserves aspect ratio. Smaller images are never enlarged."
        }
        Note {
            visible: form.view.jpeg
            text: "JPEG uses 90% quality and a white background for transparency."
        }
    }
    ColumnLayout {
        spacing: 8

        PeloraCheckbox {
            text: "Delivery pack"
            checked: form.view.asPack
            onToggled: {
                form.view.asPack = checked;
                if (checked)
                    name.forceActiveFocus(Qt.OtherFocusReason);
            }
        }
        PeloraField {
            id: name

            Layout.fillWidth: true
            visible: form.view.asPack
            text: form.view.packName
            placeholderText: "Pack name, e.g. Ember & Oak Campaign v1"
            Accessible.name: "Pack name"
            onTextEdited: form.view.packName = text
        }
        Note {
            visible: form.view.asPack
            text: "Numbered files with a manifest. Private prompts and notes are included only when the option below is enabled."
        }
    }
    ColumnLayout {
        spacing: 8

        PeloraCheckbox {
            text: "Include private prompts, notes and provenance"
            checked: form.view.includeProvenance
            onToggled: form.view.includeProvenance = checked
        }
        Note { text: form.view.privacy }
    }
    Rectangle {
        Layout.fillWidth: true
        implicitHeight: 1
        color: PeloraTheme.border
    }
    RowLayout {
        spacing: 12

        ColumnLayout {
            spacing: 3

            PeloraText {
                Layout.fillWidth: true
                text: form.view.destinationName
                elide: Text.ElideMiddle
                font: PeloraTheme.body
            }
            Note {
                visible: text
                text: form.view.destination
                wrapMode: Text.WrapAnywhere
                maximumLineCount: 2
                elide: Text.ElideRight
            }
        }
        PeloraButton {
            text: "Choose Folder…"
            onClicked: form.view.chooseFolder()
        }
    }
    Note { text: "Creates a new export folder. Your library originals remain unchanged." }
}
