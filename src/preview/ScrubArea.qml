import QtQuick
import Pelora.Preview

// Moves a player to where it is clicked or dragged: its left edge is the start, its right edge the end.
MouseArea {
    required property Player player

    anchors.fill: parent
    preventStealing: true
    onPressed: mouse => player?.scrub(mouse.x / Math.max(width, 1))
    onPositionChanged: mouse => player?.scrub(mouse.x / Math.max(width, 1))
    onReleased: player?.endScrub()
    onCanceled: player?.endScrub()
}
