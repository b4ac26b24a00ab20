import QtQuick
import Pelora.Ui
import Pelora.Preview

// The picture of an item of the library, or the symbol of its kind while there is none.
CachedPicture {
    id: thumbnail

    property string type // "image", "video" or "audio"
    property bool fit: false // the whole picture, or else as much as fills the thumbnail
    property bool clear: false // nothing below the picture

    fill: fit ? CachedPicture.Fitted : CachedPicture.Cropped

    Rectangle {
        z: -1
        anchors.fill: parent
        visible: !thumbnail.clear
        radius: thumbnail.bottomRadius
        color: PeloraTheme.window
    }
    Symbol {
        anchors.centerIn: parent
        visible: thumbnail.missing
        name: thumbnail.type === "video" ? "film" : thumbnail.type === "audio" ? "waveform" : "photo"
        size: 26
        color: PeloraTheme.secondary
    }
}
