import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// The item's file.
InspectorSection {
    id: section

    required property Inspector inspector
    readonly property FileFactsViewModel view: inspector.file

    title: "File"
    expanded: false

    Binding {
        target: section.view
        property: "open"
        value: section.expanded
    }
    Repeater {
        model: section.view.facts

        DetailRow { }
    }
    SelectableText {
        Layout.fillWidth: true
        text: section.view.path
        font: PeloraTheme.subheadline
        wrapMode: TextEdit.WrapAnywhere
        color: PeloraTheme.secondary
    }
    RowLayout {
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
        spacing: 8

        PeloraButton {
            text: "Reveal in Files"
            onClicked: section.view.reveal()
        }
        PeloraButton {
            visible: section.view.picture
            enabled: !section.view.busy
            text: "Copy Image"
            onClicked: section.view.copyPicture()
        }
    }
}
