import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio

PaidToolSheetView {
    id: sheet

    required property ExtendSoundViewModel view

    paidTool: view
    title: "Extend"
    message: view.message
    orderText: "Extend"
    orderable: !view.speech
    implicitWidth: 560
    buttons: PeloraButton {
        visible: sheet.view.speech
        text: "Say More in This Voice…"
        prominent: true
        shortcut: "Return"
        onClicked: sheet.view.sayMore()
    }

    SheetPage {
        height: visible ? implicitHeight : 0
        visible: !sheet.view.speech
        spacing: 12
        first: description

        Rectangle {
            Layout.fillWidth: true
            visible: sheet.view.songNote
            implicitHeight: song.implicitHeight + 24
            radius: 4
            color: PeloraTheme.sidebar // the sheet itself is elevated

            ColumnLayout {
                id: song

                anchors.fill: parent
                anchors.margins: 12
                spacing: 8

                PeloraText {
                    Layout.fillWidth: true
                    text: sheet.view.songNote
                    wrapMode: Text.Wrap
                }
                PeloraButton {
                    text: "Make a Longer Version…"
                    prominent: true
                    onClicked: sheet.view.makeLonger()
                }
            }
        }
        RowLayout {
            spacing: 12

            SegmentedPicker {
                title: "Kind"
                choices: sheet.view.kinds
                selection: sheet.view.kind
                onChosen: value => sheet.view.kind = value
            }
            DropdownButton {
                Layout.fillWidth: true
                text: sheet.view.modelText
                Accessible.name: "Model, " + text
                onOpening: choices = sheet.view.models()
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: sheet.view.about
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
        SoundDescription {
            id: description

            Layout.fillWidth: true
            sheet: sheet.view
            title: "What comes next"
            placeholder: sheet.view.placeholder
            improvementTip: "Improve with AI: describe what follows so it carries on from this sound."
            fieldHeight: 72
        }
        ColumnLayout {
            visible: sheet.view.extraTitle
            spacing: 6

            PeloraText {
                text: sheet.view.extraTitle
                font.pixelSize: 12
                font.weight: Font.DemiBold
            }
            PeloraField {
                Layout.fillWidth: true
                text: sheet.view.extra
                placeholderText: sheet.view.extraPlaceholder
                Accessible.name: sheet.view.extraTitle
                onTextEdited: sheet.view.extra = text
            }
        }
        RowLayout {
            spacing: 12

            PeloraText { text: "Add" }
            DropdownButton {
                text: sheet.view.addingText
                Accessible.name: "Add, " + text
                onOpening: choices = sheet.view.lengths()
            }
            SegmentedPicker {
                visible: sheet.view.hasEnds
                title: "Where"
                choices: sheet.view.ends
                selection: sheet.view.end
                onChosen: value => sheet.view.end = value
            }
        }
        SheetRefusal { sheet: sheet.view }
        RowLayout {
            visible: sheet.view.longerNote
            spacing: 8

            PeloraText {
                Layout.fillWidth: true
                text: sheet.view.longerNote
                wrapMode: Text.Wrap
                color: PeloraTheme.secondary
            }
            PeloraButton {
                text: "Make a Longer Version…"
                onClicked: sheet.view.makeLonger()
            }
        }
    }
}
