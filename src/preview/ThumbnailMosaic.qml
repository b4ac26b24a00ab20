pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Preview

// Up to four thumbnails side by side, and how many more there are.
Item {
    id: mosaic

    property list<url> urls // an empty one has no picture yet
    property list<string> types // "image", "video" or "audio" for each
    property bool fitOne: false // whether a single picture is shown whole, or fills the space
    property bool fitMany: false // the same for several
    property real gap: 0
    property real radius: 0 // of each picture's corners

    readonly property int count: urls.length
    readonly property real halfWidth: (width - gap) / 2
    readonly property real halfHeight: (height - gap) / 2

    Rectangle {
        anchors.fill: parent
        visible: mosaic.count === 0
        radius: mosaic.radius
        color: PeloraTheme.sidebar

        Symbol {
            anchors.centerIn: parent
            name: "photo"
            size: 26
            color: PeloraTheme.secondary
        }
    }
    Repeater {
        model: Math.min(mosaic.count, 4)

        Rectangle {
            id: cell

            required property int index
            // Of three, the first takes the left half, and the others share the right one.
            readonly property bool onRight: mosaic.count === 3 ? index > 0 : index % 2 === 1
            readonly property bool inSecondRow: mosaic.count === 3 ? index === 2 : index > 1

            x: onRight ? mosaic.halfWidth + mosaic.gap : 0
            y: inSecondRow ? mosaic.halfHeight + mosaic.gap : 0
            width: mosaic.count === 1 ? mosaic.width : mosaic.halfWidth
            height: mosaic.count < 3 || (mosaic.count === 3 && index === 0) ? mosaic.height : mosaic.halfHeight
            radius: mosaic.radius
            color: PeloraTheme.sidebar

            AssetThumbnail {
                anchors.fill: parent
                url: mosaic.urls[cell.index]
                type: mosaic.types[cell.index] ?? "image"
                fit: mosaic.count === 1 ? mosaic.fitOne : mosaic.fitMany
                topRadius: mosaic.radius
                bottomRadius: mosaic.radius
            }
            Rectangle {
                visible: cell.index === 3 && mosaic.count > 4
                anchors.right: parent.right
                anchors.bottom: parent.bottom
                anchors.margins: 5
                width: more.width + 10
                height: more.height + 4
                radius: height / 2
                color: "#99000000"

                PeloraText {
                    id: more

                    x: 5
                    y: 2
                    text: "+" + (mosaic.count - 4)
                    font.pixelSize: 11
                    font.weight: Font.DemiBold
                    color: "white"
                }
            }
        }
    }
}
