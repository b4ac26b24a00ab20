import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs
import Pelora.Viewer

// Lies over the middle of the window where items are shown. What a result replaces fades out here.
Item {
    id: reveal

    required property ResultArrivals arrivals

    visible: fading.running

    Binding {
        target: reveal.arrivals
        property: "room"
        value: Qt.size(reveal.width * Screen.devicePixelRatio, reveal.height * Screen.devicePixelRatio)
    }
    Binding {
        target: reveal.arrivals
        property: "scale"
        value: Screen.devicePixelRatio
    }
    Connections {
        target: reveal.arrivals
        function onRevealing(url, seed, aspect) {
            if (PeloraTheme.reduceMotion)
                return;
            picture.url = url;
            backdrop.seed = seed;
            frame.aspect = aspect;
            fading.restart();
        }
    }
    NumberAnimation {
        id: fading

        target: reveal
        property: "opacity"
        from: 1
        to: 0
        duration: 700
        easing.type: Easing.InOutQuad
        onStopped: picture.url = ""
    }
    CachedPicture {
        id: picture

        anchors.fill: parent
        fill: CachedPicture.Fitted
    }
    FittedFrame {
        id: frame

        aspect: 1
        visible: picture.missing

        GeneratingBackdrop {
            id: backdrop

            anchors.fill: parent
        }
    }
}
