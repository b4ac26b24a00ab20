import QtQuick
import Pelora.Ui
import Pelora.Preview

// The sentence that stands on a dark ground in the place of what a player can't play.
PeloraText {
    required property Player player

    anchors.centerIn: parent
    width: parent.width - 24
    visible: text
    text: player?.failure ?? ""
    wrapMode: Text.Wrap
    maximumLineCount: 4
    elide: Text.ElideRight
    horizontalAlignment: Text.AlignHCenter
    color: Qt.rgba(1, 1, 1, 0.75)
}
