import QtQuick

// Takes files from the gallery and from other applications. They are copied, so that nobody deletes what they came from.
DropArea {
    id: area

    signal received(var files)

    anchors.fill: parent
    keys: ["text/uri-list"]
    onDropped: drop => {
        drop.accept(Qt.CopyAction);
        area.received(drop.urls);
    }
}
