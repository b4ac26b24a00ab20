import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Video

// What a model is to make for the clip.
ColumnLayout {
    id: panel

    required property MakeSoundViewModel view

    spacing: 10

    PeloraText {
        Layout.fillWidth: true
        text: panel.view.message
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
    RowLayout {
        spacing: 12

        SegmentedPicker {
            title: "Make"
            choices: panel.view.kinds
            selection: panel.view.kind
            onChosen: value => panel.view.kind = value
        }
        DropdownButton {
            Layout.fillWidth: true
            Layout.maximumWidth: implicitWidth
            text: panel.view.model
            Accessible.name: "Model, " + text
            onOpening: choices = panel.view.models()
        }
    }
    SoundControls {
        Layout.fillWidth: true
        visible: !panel.view.speaks
        view: panel.view.sound
        onSubmitted: panel.view.submitted()
    }
    VoiceControls {
        Layout.fillWidth: true
        visible: panel.view.speaks
        view: panel.view.voice
        onSubmitted: panel.view.submitted()
    }
    PeloraCheckbox {
        visible: panel.view.speaks && panel.view.hasOwn
        text: "Keep the clip’s own sound underneath, quieter"
        checked: panel.view.keepOwn
        onToggled: panel.view.keepOwn = checked
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: panel.view.warning
        wrapMode: Text.Wrap
        color: PeloraTheme.warning
        Accessible.role: Accessible.Notification
    }
}
