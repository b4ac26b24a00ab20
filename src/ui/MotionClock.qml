import QtQuick
import Pelora.Ui

// Seconds since 2001, anew for each frame: all that moves by it moves in step. People who want no motion see the time `still`.
FrameAnimation {
    property real still: 0
    property real now: still

    running: !PeloraTheme.reduceMotion
    onTriggered: now = Date.now() / 1000 - 978307200
    onRunningChanged: {
        if (!running)
            now = still;
    }
}
