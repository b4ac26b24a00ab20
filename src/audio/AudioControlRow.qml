pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Picker
import Pelora.Composer
import Pelora.Audio

// The controls below the words of a sound, in the widest form that fits.
Item {
    id: row

    required property AudioComposer audio
    readonly property AudioControlsViewModel view: audio.controls
    property int form: 0 // 1: "Improve" is short. 2: everything is.
    readonly property bool compact: form === 2
    property settingChip none

    signal textAsked // the words should get the keyboard

    // Tries the wide forms first, which are never drawn if they are too wide.
    function fit() {
        for (form = 0; form < 2; ++form) {
            for (const part of [kinds, improve, chips, trailing])
                part.forceLayout();
            if (scroller.x + chips.implicitWidth + 8 + trailing.width <= width)
                break;
        }
    }

    implicitHeight: 28
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    onWidthChanged: fit()

    // What has changed shows in the widths only when everybody has heard of it.
    Timer {
        id: changes

        interval: 0
        onTriggered: row.fit()
    }
    Connections {
        target: row.view

        function onChanged() {
            changes.start();
        }
    }
    Connections {
        target: row.audio.improve

        function onChanged() {
            changes.start();
        }
    }
    ComposerSwitch {
        id: composers

        audio: true
        onChoose: row.audio.close()
        onWidthChanged: changes.start()
    }
    QuietSegments {
        id: kinds

        anchors.left: composers.right
        anchors.leftMargin: 8
        title: "Kind of sound"
        compact: row.compact
        choices: row.view.kinds
        selection: row.view.kind
        onChosen: kind => {
            row.view.kind = kind;
            row.textAsked();
        }
    }
    SidewaysFlickable {
        id: scroller

        anchors.left: kinds.right
        anchors.leftMargin: 8
        anchors.right: trailing.left
        anchors.rightMargin: 8
        height: parent.height
        contentWidth: chips.implicitWidth

        Row {
            id: chips

            height: parent.height
            spacing: 8

            PanelButton {
                id: model

                symbol: "square.stack"
                text: row.view.modelName
                mostWidth: row.compact ? 110 : 190
                tip: row.view.modelTip
                Accessible.name: "Model, " + text
                onClicked: models.visible ? models.close() : models.open()

                AudioModelPicker {
                    id: models

                    view: row.view.models
                }
            }
            PanelButton {
                visible: row.view.voice
                symbol: "person.wave.2"
                text: row.compact ? row.view.voice : "Voice · " + row.view.voice
                tip: row.view.voiceTip
                Accessible.name: "Voice, " + row.view.voice
                onClicked: voices.visible ? voices.close() : voices.open()

                VoicePicker {
                    id: voices

                    view: row.view.voices
                }
            }
            Repeater {
                model: row.view.settings.length

                SettingButton {
                    id: setting

                    required property int index

                    chip: row.view.settings[index] ?? row.none // a button that is about to go still asks
                    compact: row.compact
                    outlined: chip.symbol === "timer"
                    onClicked: list.press(setting)
                }
            }
            ImproveAudio {
                id: improve

                readonly property ImproveDraftViewModel texts: row.audio.improve

                view: texts
                improvable: texts.improvable
                title: row.compact ? "" : row.form ? "Improve" : texts.title
                workingTitle: row.compact ? "" : texts.workingTitle
                spoken: texts.spoken
                tip: texts.tip
            }
            ClearButton {
                visible: row.view.clearable
                compact: row.compact
                tip: "Clear the words and put this model's settings back to how it starts"
                onClicked: {
                    row.view.clear();
                    row.textAsked();
                }
            }
        }
    }
    Row {
        id: trailing

        anchors.right: parent.right
        height: parent.height
        spacing: 8
        onWidthChanged: changes.start()

        ProjectChip { composer: row.audio.composer }
        SendButton {
            text: "Generate"
            cost: row.audio.order.price
            tip: row.audio.order.tip
            enabled: row.audio.order.ready
            Accessible.name: cost ? "Generate, " + cost : "Generate"
            onClicked: row.audio.order.generate()
        }
    }

    SettingList { id: list }
}
