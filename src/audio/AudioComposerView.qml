pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.References
import Pelora.Composer
import Pelora.Audio

// The sound composer, at the foot of the library window.
ComposerFrame {
    id: frame

    required property AudioComposer audio
    readonly property AudioWordsViewModel view: audio.words

    status: audio.composer.bar
    notices: audio.order.notices
    lit: words.activeFocus

    Item {
        Layout.fillWidth: true
        implicitHeight: Math.max(27, words.height + 10)

        Symbol {
            x: (17 - width) / 2
            y: 3 + (24 - height) / 2
            name: "waveform"
            size: 14
            bold: true
            color: PeloraTheme.rose
        }
        ComposerTextEditor {
            id: words

            x: 27
            y: 5
            width: parent.width - x - (count.visible ? count.width + 10 : 0)
            height: Math.max(frame.view.showsExample ? 54 : 18, implicitHeight)
            box: frame.textBox
            spoken: "What the sound is like, or what a voice should say"
            text: frame.view.text
            placeholderText: frame.view.placeholder
            returnSubmits: true
            Tip.text: "Return generates. Shift-Return starts a new line."
            onTextChanged: frame.view.text = text
            onSubmitted: frame.audio.order.generate()
        }
        PeloraText {
            id: count

            y: 8
            anchors.right: parent.right
            visible: text
            text: frame.view.count
            font.family: PeloraTheme.figures
            font.pixelSize: 11
            color: frame.view.tooLong ? PeloraTheme.warning : PeloraTheme.secondary
        }
    }
    Repeater {
        id: extras

        model: frame.view.extras

        // Those of other models stay, and so do their steps of Undo.
        AudioExtraField {
            required property AudioExtraViewModel modelData

            Layout.fillWidth: true
            visible: view.shown
            view: modelData
        }
    }
    AudioControlRow {
        Layout.fillWidth: true
        audio: frame.audio
        onTextAsked: words.forceActiveFocus(Qt.OtherFocusReason)
    }

    Connections {
        target: frame.audio

        function onFocusAsked() {
            words.forceActiveFocus(Qt.ShortcutFocusReason);
        }
        function onBegun() {
            words.forgetSteps();
            for (let i = 0; i < extras.count; ++i)
                (extras.itemAt(i) as AudioExtraField).forgetSteps();
        }
    }
}
