pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio
import Pelora.Picker
import Pelora.Video

// Describes the effects or the music for a clip.
SheetPage {
    id: controls

    required property SoundControlsViewModel view
    property settingChip gone // a control that is about to leave still asks for its own

    signal submitted

    spacing: 10
    first: description.editor

    PeloraText {
        Layout.fillWidth: true
        text: controls.view.about
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
    RowLayout {
        spacing: 8

        SoundTextField {
            id: description

            Layout.fillWidth: true
            text: controls.view.description
            placeholderText: controls.view.placeholder
            spoken: "Description"
            onTextChanged: controls.view.description = text
            onSubmitted: controls.submitted()
        }
        ImproveAudio {
            view: controls.view.improving
            improvable: controls.view.improvable
            tip: "Improve with AI: fill out the description with detail the model can use. " + view.price
        }
    }
    SoundInputs {
        inputs: controls.view.inputs
        texts: controls.view.texts
        onTyped: (field, text) => controls.view.setText(field, text)
        onSubmitted: controls.submitted()
    }
    Repeater {
        model: controls.view.toggles.length

        SettingRow {
            required property int index

            chip: controls.view.toggles[index] ?? controls.gone
        }
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: controls.view.warning
        wrapMode: Text.Wrap
        color: PeloraTheme.warning
        Accessible.role: Accessible.Notification
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: controls.view.improving.error
        wrapMode: Text.Wrap
        color: PeloraTheme.warning
        Accessible.role: Accessible.Notification
    }
}
