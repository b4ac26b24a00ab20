pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Preview

// The first clips of a film, in their order.
Rectangle {
    id: strip

    required property list<url> urls // an empty one has no picture yet
    required property color surroundings

    readonly property int gap: 2
    readonly property real pictureWidth: (width + gap) / urls.length - gap

    color: PeloraTheme.sidebar

    Symbol {
        anchors.centerIn: parent
        visible: !strip.urls.length
        name: "film"
        size: 26
        color: PeloraTheme.secondary
    }
    Repeater {
        model: strip.urls.length

        AssetThumbnail {
            required property int index

            x: index * (strip.pictureWidth + strip.gap)
            width: strip.pictureWidth
            height: strip.height
            url: index < strip.urls.length ? strip.urls[index] : "" // none for a moment, while the row gets shorter
            type: "video"
        }
    }
    // Only the whole strip has round corners.
    Rectangle {
        anchors.fill: parent
        anchors.margins: -border.width
        radius: 4 + border.width
        color: "transparent"
        border.width: 4
        border.color: strip.surroundings
    }
}
