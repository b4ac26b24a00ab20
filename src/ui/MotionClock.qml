import QtQuick
import Pelora.Ui

// Seconds since 2001, anew for each frame: all that moves by it moves in step. People who want no motion see the time `still`.
// The clock runs only while the item in which it stands is seen.
FrameAnimation {
    property bool wanted: true
    property real still: 0
    property real now: still

    running: wanted && Sight.seen && !PeloraTheme.reduceMotion
    onTriggered: now = Date.now() / 1000 - 978307200
    onRunningChanged: {
        if (!running)
            now = still;
    }
}
