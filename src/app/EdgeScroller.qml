import QtQuick

// Scrolls a list while files are dragged over its upper or lower edge, so that every row can be reached with them.
DropArea {
    id: edge

    required property Flickable view
    required property bool upper

    y: upper ? 0 : parent.height - height
    width: parent.width
    height: 20
    keys: ["text/uri-list"]
    enabled: upper ? !view.atYBeginning : !view.atYEnd

    FrameAnimation {
        running: edge.enabled && edge.containsDrag
        onTriggered: {
            const top = edge.view.originY - edge.view.topMargin;
            const bottom = edge.view.originY + edge.view.contentHeight + edge.view.bottomMargin - edge.view.height;
            const step = Math.round(600 * Math.min(frameTime, 0.05)) * (edge.upper ? -1 : 1);
            edge.view.contentY = Math.max(top, Math.min(edge.view.contentY + step, bottom));
        }
    }
}
