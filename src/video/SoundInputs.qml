pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Video

// The texts that a model takes beside the first one.
ColumnLayout {
    id: lines

    required property var inputs // SoundInput
    required property var texts // by their fields

    signal typed(string field, string text)
    signal submitted

    spacing: 10
    visible: inputs.length

    Repeater {
        model: lines.inputs

        RowLayout {
            id: line

            required property var modelData

            spacing: 8

            PeloraText {
                Layout.preferredWidth: 70
                text: line.modelData.label
                elide: Text.ElideRight
            }
            SoundTextField {
                Layout.fillWidth: true
                text: lines.texts[line.modelData.field] ?? ""
                placeholderText: line.modelData.placeholder
                spoken: line.modelData.label
                onTextChanged: lines.typed(line.modelData.field, text)
                onSubmitted: lines.submitted()
            }
        }
    }
}
