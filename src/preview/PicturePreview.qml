import QtQuick
import Pelora.Ui
import Pelora.Preview

// A picture file, whole and as large as its place. It comes closer by the wheel or a double click, and is dragged then.
Flickable {
    id: preview

    property url url
    property url thumbnail // seen until the picture is there
    property size pixels // empty when it isn't known

    readonly property real fitted: pixels.width > 0 && pixels.height > 0 ? Math.min(width / pixels.width, height / pixels.height) : 0
    readonly property real actual: fitted > 0 ? 1 / (fitted * Screen.devicePixelRatio) : 1
    readonly property real closest: fitted > 0 ? Math.max(4, actual) : 1
    property real zoom: 1
    // Where the picture lies in the preview, in which some of it may be out of sight.
    readonly property rect place: Qt.rect((contentWidth - pixels.width * fitted * zoom) / 2 - contentX,
        (contentHeight - pixels.height * fitted * zoom) / 2 - contentY, pixels.width * fitted * zoom, pixels.height * fitted * zoom)

    // What is at that point of the contents stays where it is.
    function show(closeness, x, y) {
        const next = Math.max(1, Math.min(closeness, closest));
        const growth = next / zoom;
        const fromMiddle = Qt.point(x - contentWidth / 2, y - contentHeight / 2);
        const seen = Qt.point(x - contentX, y - contentY);
        zoom = next;
        contentX = Math.max(0, Math.min(contentWidth / 2 + fromMiddle.x * growth - seen.x, contentWidth - width));
        contentY = Math.max(0, Math.min(contentHeight / 2 + fromMiddle.y * growth - seen.y, contentHeight - height));
    }

    clip: true
    contentWidth: Math.max(width, picture.width)
    contentHeight: Math.max(height, picture.height)
    interactive: zoom > 1
    pixelAligned: true
    boundsBehavior: Flickable.StopAtBounds
    onUrlChanged: {
        zoom = 1;
        picture.passing = hurry.running;
        hurry.restart();
    }

    // Pictures that follow each other as fast as a held key repeats show only their thumbnails.
    Timer {
        id: hurry

        interval: 150
        onTriggered: picture.passing = false
    }
    MouseArea {
        property bool clickedBefore: false // or else the first click of a double click went to what led here

        width: preview.contentWidth
        height: preview.contentHeight
        cursorShape: preview.zoom > 1 ? (pressed ? Qt.ClosedHandCursor : Qt.OpenHandCursor) : Qt.ArrowCursor
        onVisibleChanged: clickedBefore = false
        onClicked: clickedBefore = true
        onDoubleClicked: mouse => {
            if (clickedBefore)
                preview.show(preview.zoom > 1 ? 1 : Math.max(2, preview.actual), mouse.x, mouse.y);
        }
        onWheel: wheel => preview.show(preview.zoom * Math.pow(1.2, wheel.angleDelta.y / 120), wheel.x, wheel.y)
    }
    AssetThumbnail {
        anchors.fill: picture
        visible: !picture.drawn && !picture.missing
        url: preview.thumbnail
        fit: true
        clear: true
    }
    AssetThumbnail {
        id: picture

        readonly property bool enlarged: preview.zoom > 1

        x: Math.round((preview.contentWidth - width) / 2)
        y: Math.round((preview.contentHeight - height) / 2)
        width: enlarged ? Math.round(preview.pixels.width * preview.fitted * preview.zoom) : preview.width
        height: enlarged ? Math.round(preview.pixels.height * preview.fitted * preview.zoom) : preview.height
        url: preview.url
        fit: true
        clear: true
    }
    Text {
        anchors.horizontalCenter: picture.horizontalCenter
        anchors.verticalCenter: picture.verticalCenter
        anchors.verticalCenterOffset: 34
        visible: picture.missing
        text: "This image could not be read."
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
}
