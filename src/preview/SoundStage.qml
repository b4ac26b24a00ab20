import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview

// Plays one sound on a dark stage, with its waveform to move through it. With the keyboard, the large one answers to Space.
FocusScope {
    id: stage

    property alias url: view.url
    property alias ofItem: view.ofItem
    property alias large: view.large
    property alias autoplay: view.autoplay
    property alias transportID: view.transportID
    property string caption
    property string detail

    readonly property Player player: view.player
    readonly property real side: large ? 56 : 14
    readonly property color violet: Qt.rgba(0.55, 0.49, 0.97, 1)
    property real lit: player.playing ? 1 : 0

    clip: true
    activeFocusOnTab: large
    Accessible.role: Accessible.Grouping
    Accessible.name: "Sound, " + player.lengthText + " long"
    Keys.onSpacePressed: event => {
        event.accepted = large && event.modifiers === Qt.NoModifier;
        if (event.accepted && !event.isAutoRepeat)
            player.toggle();
    }
    onVisibleChanged: {
        if (!visible)
            player.pause();
    }

    Behavior on lit {
        enabled: !PeloraTheme.reduceMotion

        NumberAnimation { duration: 600; easing.type: Easing.InOutQuad }
    }

    SoundStageViewModel { id: view }
    Rectangle {
        anchors.fill: parent
        color: Qt.rgba(0.055, 0.058, 0.07, 1)
    }
    // Each light is painted small and stretched, which nobody sees in something so soft.
    RadialGlow {
        x: 0.2 * stage.width - width / 2
        y: 0.25 * stage.height - height / 2
        width: 256
        height: width
        scale: (stage.large ? 520 : 160) * 2 / width
        color: PeloraTheme.rose
        opacity: 0.18 + 0.12 * stage.lit
    }
    RadialGlow {
        x: 0.85 * stage.width - width / 2
        y: 0.8 * stage.height - height / 2
        width: 256
        height: width
        scale: (stage.large ? 560 : 170) * 2 / width
        color: stage.violet
        opacity: 0.16 + 0.12 * stage.lit
    }
    KeyboardFrame { }
    ColumnLayout {
        anchors.centerIn: parent
        width: parent.width - 2 * stage.side
        height: Math.min(implicitHeight, parent.height - (stage.large ? 60 : 20))
        spacing: stage.large ? 26 : 10

        SoundWaveform {
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.preferredHeight: stage.large ? 220 : 72
            view: view
        }
        RowLayout {
            Layout.fillHeight: false
            spacing: stage.large ? 16 : 10

            SoundButton {
                player: stage.player
                large: stage.large
            }
            PeloraText {
                text: stage.player.timeText
                font.family: PeloraTheme.figures
                font.pixelSize: stage.large ? 13 : 11
                color: Qt.rgba(1, 1, 1, 0.85)
            }
            PlayerTrack {
                Layout.fillWidth: true
                Layout.leftMargin: stage.large ? 6 : 2
                Layout.rightMargin: Layout.leftMargin
                player: stage.player
                large: stage.large
                Tip.text: "Click or drag to move through the sound"
            }
            PeloraText {
                text: stage.player.lengthText
                font.family: PeloraTheme.figures
                font.pixelSize: stage.large ? 13 : 11
                color: Qt.rgba(1, 1, 1, 0.5)
            }
        }
        ColumnLayout {
            Layout.alignment: Qt.AlignHCenter
            Layout.fillHeight: false
            Layout.maximumWidth: 720
            visible: stage.large && stage.caption
            spacing: 8

            // A text that can be selected can't end in an ellipsis, so it takes over only once it is clicked.
            PeloraText {
                id: shortened

                Layout.fillWidth: true
                text: stage.caption
                wrapMode: Text.Wrap
                maximumLineCount: 5
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignHCenter
                font.pixelSize: 15
                color: Qt.rgba(1, 1, 1, selectable.activeFocus ? 0 : 0.86)

                TextEdit {
                    id: selectable

                    anchors.fill: parent
                    clip: true
                    opacity: activeFocus ? 1 : 0
                    readOnly: true
                    selectByMouse: true
                    text: stage.caption
                    textFormat: TextEdit.PlainText
                    wrapMode: TextEdit.Wrap
                    horizontalAlignment: TextEdit.AlignHCenter
                    font: shortened.font
                    color: Qt.rgba(1, 1, 1, 0.86)
                    selectionColor: PeloraTheme.deepRose
                    selectedTextColor: "white"
                    Accessible.ignored: true
                }
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: stage.detail
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignHCenter
                color: Qt.rgba(1, 1, 1, 0.5)
            }
        }
    }
}
