import QtQuick
import Pelora.Ui
import Pelora.Preview

// A clip that plays in a loop without controls, for as long as it is seen.
PlayerPicture {
    id: video

    property alias url: loop.url
    property alias muted: loop.muted
    readonly property bool seen: Sight.seen
    readonly property bool failed: loop.failure

    function follow() {
        if (seen)
            loop.play();
        else
            loop.pause();
    }

    player: Player {
        id: loop

        loops: true
    }
    onSeenChanged: follow()
    onUrlChanged: follow()
    onFailedChanged: {
        if (!failed)
            follow(); // the file is back
    }
    Component.onCompleted: follow()

    Rectangle {
        anchors.fill: parent
        visible: loop.failure
        color: "black"

        PlayerFailure { player: loop }
    }
}
