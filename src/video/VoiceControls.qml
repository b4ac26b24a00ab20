pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio
import Pelora.Picker
import Pelora.Video

// The line that a voice says in a clip, and how.
SheetPage {
    id: controls

    required property VoiceControlsViewModel view
    property settingChip gone // a control that is about to leave still asks for its own

    signal submitted

    spacing: 10
    first: words.editor

    PeloraText {
        Layout.fillWidth: true
        text: controls.view.about
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
    SoundTextField {
        id: words

        Layout.fillWidth: true
        leastHeight: 48
        maxHeight: 96
        text: controls.view.words
        placeholderText: "Type the line the voice should say, word for word."
        spoken: "Words"
        onTextChanged: controls.view.words = text
        onSubmitted: controls.submitted()
    }
    Flow {
        Layout.fillWidth: true
        spacing: 8

        PeloraButton {
            implicitHeight: 28
            font.pixelSize: 11
            visible: controls.view.settings.voice
            symbol: "person.wave.2"
            text: "Voice · " + controls.view.settings.voice
            tip: controls.view.settings.voiceTip
            onClicked: voices.visible ? voices.close() : voices.open()

            VoicePicker {
                id: voices

                view: controls.view.settings.voices
            }
        }
        Repeater {
            model: controls.view.settings.settings.length

            SettingButton {
                id: choice

                required property int index

                chip: controls.view.settings.settings[index] ?? controls.gone
                visible: !chip.toggles
                onClicked: list.press(choice)
            }
        }
        SettingList { id: list }
    }
    Repeater {
        model: controls.view.settings.settings.length

        SettingRow {
            required property int index

            chip: controls.view.settings.settings[index] ?? controls.gone
            visible: chip.toggles
        }
    }
    SoundInputs {
        inputs: controls.view.inputs
        texts: controls.view.texts
        onTyped: (field, text) => controls.view.setText(field, text)
        onSubmitted: controls.submitted()
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: controls.view.warning
        wrapMode: Text.Wrap
        color: PeloraTheme.warning
        Accessible.role: Accessible.Notification
    }
}
