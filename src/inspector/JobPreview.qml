import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Inspector

// What a job works from, as a shade of what is to come.
Rectangle {
    id: preview

    required property JobInspectorViewModel view

    implicitHeight: 150
    radius: 4
    color: PeloraTheme.window

    AssetThumbnail {
        anchors.fill: parent
        visible: preview.view.picture.name
        url: preview.view.picture.thumbnail
        type: preview.view.picture.type
        fit: true
        clear: true
        opacity: 0.35
        layer.enabled: visible
        layer.effect: Toned { saturation: 0 }
    }
    Symbol {
        anchors.centerIn: parent
        visible: !preview.view.picture.name && !preview.view.active
        name: preview.view.symbol
        size: 38
        color: PeloraTheme.secondary
        opacity: 0.45
    }
    Spinner {
        anchors.centerIn: parent
        visible: preview.view.active
    }
    Rectangle {
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: 22
        anchors.verticalCenterOffset: 18
        visible: preview.view.stopped
        width: 18
        height: 18
        radius: 9
        color: "white"

        Symbol {
            anchors.centerIn: parent
            name: "xmark.circle.fill"
            size: 18
            color: PeloraTheme.warning
        }
    }
}
