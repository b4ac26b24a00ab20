import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.App

// One item of the library, full size.
FocusScope {
    id: page

    required property CentralViewModel view

    Connections {
        target: page.view
        function onFullScreenAsked() {
            Players.peloraVideoFullScreen();
        }
    }
    MediaPreview {
        anchors.fill: parent
        anchors.leftMargin: 16
        anchors.rightMargin: 16
        anchors.topMargin: 2
        anchors.bottomMargin: 6
        visible: page.view.item.there
        focus: true
        url: page.view.item.url
        thumbnail: page.view.item.thumbnail
        type: page.view.item.type
        pixels: page.view.item.pixels
        large: true
        autoplay: page.view.autoplay
        caption: page.view.item.caption
        detail: page.view.item.detail
        soundID: page.view.item.soundID
    }
    QuietEmptyState {
        anchors.centerIn: parent
        visible: !page.view.item.there
        title: "Asset unavailable"
        message: "Return to the gallery to select another item."
    }
}
