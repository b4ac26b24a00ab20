import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio

PaidToolSheetView {
    id: sheet

    required property SoundToolViewModel view

    paidTool: view
    title: view.name
    message: view.message
    orderText: view.name
    implicitWidth: 540

    ColumnLayout {
        spacing: 14

        SoundDescription {
            Layout.fillWidth: true
            visible: sheet.view.describable
            sheet: sheet.view
            title: "Sound to pull out"
            placeholder: "Such as “a man speaking”, “dog barking” or “acoustic guitar”"
            improvementTip: "Improve with AI: name the sound the way this model finds it best."
            returnSubmits: true
            focus: sheet.view.describable
        }
        ColumnLayout {
            visible: sheet.view.unsuitable
            spacing: 10

            PeloraText {
                Layout.fillWidth: true
                text: "This is music. Clean Up is for speech: on music it keeps only the voice. To take the vocals or any other part out of a song, use Split into Parts."
                wrapMode: Text.Wrap
                color: PeloraTheme.warning
            }
            PeloraButton {
                text: "Split into Parts Instead"
                onClicked: sheet.view.splitInstead()
            }
        }
        SheetRefusal { sheet: sheet.view }
    }
}
