import QtQuick
import Pelora.Ui
import Pelora.App

// The gallery, which is given as its child, or one item full size in its place.
FocusScope {
    id: workspace

    required property CentralView view
    default property alias gallery: gallery.data

    FocusScope {
        id: gallery

        anchors.fill: parent
        focus: true
        visible: !workspace.view.fullSize
    }
    FocusScope {
        id: detail

        anchors.fill: parent
        anchors.leftMargin: 16
        anchors.rightMargin: 16
        anchors.topMargin: 2
        anchors.bottomMargin: 6
        visible: workspace.view.fullSize
        Keys.onPressed: event => event.accepted = workspace.view.press(event.key, event.modifiers)

        MediaPreview {
            anchors.fill: parent
            visible: workspace.view.item.there
            focus: true
            url: workspace.view.item.url
            thumbnail: workspace.view.item.thumbnail
            type: workspace.view.item.type
            pixels: workspace.view.item.pixels
        }
        QuietEmptyState {
            anchors.centerIn: parent
            visible: !workspace.view.item.there
            title: "Asset unavailable"
            message: "Return to the gallery to select another item."
        }
    }
    Connections {
        target: workspace.view
        function onFullSizeChanged() {
            if (workspace.view.fullSize)
                detail.forceActiveFocus();
            else
                gallery.focus = true; // which has the keyboard then only if the item had it
        }
    }
}
