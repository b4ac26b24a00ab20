import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Storyboards
import Pelora.Sequences

// Plays the sequence, or says what is missing for that.
Rectangle {
    id: stage

    required property SequenceEditorViewModel view
    required property StoryboardStageViewModel film
    readonly property SequencePreview preview: view.preview

    function takeKeyboard() {
        picture.takeKeyboard();
    }

    radius: 4
    color: "black"

    PlayerView {
        id: picture

        anchors.fill: parent
        visible: player
        enabled: visible // or it would have the keyboard unseen
        focus: true
        name: stage.view.title
        large: true
        player: stage.preview.player
    }
    Spinner {
        anchors.centerIn: parent
        visible: stage.preview.waiting
        color: "white"
    }
    PeloraText {
        anchors.centerIn: parent
        width: parent.width - 32
        visible: text
        text: stage.preview.failure
        wrapMode: Text.Wrap
        horizontalAlignment: Text.AlignHCenter
        font: PeloraTheme.callout
        color: Qt.rgba(1, 1, 1, 0.8)
        Accessible.role: Accessible.Notification
    }
    Column {
        anchors.centerIn: parent
        visible: stage.view.empty && !stage.view.planned
        spacing: 10

        PeloraText {
            text: "Add clips to start the sequence."
            color: Qt.rgba(1, 1, 1, 0.8)
        }
        PeloraButton {
            anchors.horizontalCenter: parent.horizontalCenter
            symbol: "plus"
            text: "Add Clip"
            onClicked: stage.view.addClips()
        }
    }
    StoryboardStage {
        anchors.fill: parent
        visible: stage.view.planned && (stage.preview.player || stage.view.empty)
        view: stage.film
        compact: !stage.view.empty
    }
    // Rounds the corners of the picture.
    Rectangle {
        anchors.fill: parent
        anchors.margins: -4
        radius: 8
        color: "transparent"
        border.width: 4
        border.color: PeloraTheme.window
    }
}
