import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.References
import Pelora.Audio

// The text that tells a paid tool what to do, under its title.
FocusScope {
    id: field

    required property PaidToolSheet sheet
    property string title
    property string placeholder
    property string improvementTip // what AI would make of the text
    property real fieldHeight: 28
    property bool returnSubmits: false

    implicitHeight: column.implicitHeight

    ColumnLayout {
        id: column

        width: parent.width
        spacing: 6

        PeloraText {
            text: field.title
            font.pixelSize: 12
            font.weight: Font.DemiBold
        }
        RowLayout {
            spacing: 8

            PeloraFieldStyle {
                Layout.fillWidth: true
                implicitHeight: Math.max(field.fieldHeight, editor.implicitHeight + 10)

                ComposerTextEditor {
                    id: editor

                    anchors.fill: parent
                    anchors.margins: 5
                    anchors.leftMargin: 7
                    focus: true
                    fontSize: 12.5
                    maxHeight: 66
                    text: field.sheet.describing
                    placeholderText: field.placeholder
                    spoken: field.title
                    returnSubmits: field.returnSubmits
                    onTextChanged: field.sheet.describing = text
                    onSubmitted: field.sheet.order()
                }
            }
            ImproveAudio {
                Layout.alignment: Qt.AlignTop
                view: field.sheet.improvement
                improvable: field.sheet.describing.trim()
                tip: field.improvementTip + " " + view.price
            }
        }
    }
}
