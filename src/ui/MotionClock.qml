import QtQuick
import Pelora.Ui

// Seconds since 2001, anew for each frame: all that moves by it moves in step. People who want no motion see the time `still`.
// The clock runs only while the item in which it stands is seen.
FrameAnimation {
    property bool wanted: true
    property int rate: 1000 // how often in a second `now` changes at most
    property real still: 0
    property real now: still

    function follow() {
        now = Math.floor(Date.now() / 1000 * rate) / rate - 978307200;
    }

    running: wanted && Sight.seen && !PeloraTheme.reduceMotion
    onTriggered: follow()
    onStillChanged: now = still
    onRunningChanged: {
        if (running)
            follow(); // the first frame comes before the first tick
        else
            now = still;
    }
}
