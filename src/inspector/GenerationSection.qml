pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// How the item was made.
InspectorSection {
    id: section

    required property Inspector inspector
    readonly property OriginViewModel origin: inspector.origin

    visible: title
    title: origin.title

    component Words: SelectableText {
        Layout.fillWidth: true
        visible: text
        font: PeloraTheme.subheadline
        wrapMode: TextEdit.WrapAtWordBoundaryOrAnywhere
    }

    Repeater {
        model: section.origin.makers

        DetailRow { }
    }
    Words {
        Layout.topMargin: 4
        Layout.bottomMargin: 4
        text: section.origin.prompt
    }
    PeloraButton {
        visible: section.origin.prompt
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
        text: "Copy Prompt"
        onClicked: section.origin.copyPrompt()
    }
    Fold {
        id: rewrites

        visible: title
        symbol: "sparkles"
        title: section.origin.rewritten
        tip: "Improve Prompt with AI rewrote what was typed into the prompt above. Its cost is separate from the generation's."

        Repeater {
            model: rewrites.expanded ? section.origin.rewrites : null

            ColumnLayout {
                id: rewrite

                required property detailLine row

                Layout.fillWidth: true
                spacing: 2

                PeloraText {
                    Layout.fillWidth: true
                    text: rewrite.row.label
                    wrapMode: Text.Wrap
                    font.pixelSize: 10
                    font.weight: Font.DemiBold
                    color: PeloraTheme.secondary
                }
                Words { text: rewrite.row.value }
            }
        }
    }
    Fold {
        id: submitted

        visible: section.origin.submitted
        title: "Submitted Instructions"

        Words { text: submitted.expanded ? section.origin.submitted : "" }
    }
    Repeater {
        model: section.origin.figures

        DetailRow { }
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: section.origin.costNote
        wrapMode: Text.Wrap
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }
    DetailRow {
        visible: row.value
        row: section.origin.took
    }
    Fold {
        id: parameters

        title: "Parameters"

        Words {
            text: parameters.expanded ? section.origin.parameters : ""
            font.family: "monospace"
            font.pixelSize: 11
        }
        Words { text: section.origin.requestID }
    }
}
