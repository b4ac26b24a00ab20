import QtQuick
import Pelora.Ui

// The whole seconds since a moment: "12s".
Text {
    id: elapsed

    required property date since
    property int seconds: 0

    function count() {
        seconds = Math.max(0, Math.trunc((Date.now() - since.getTime()) / 1000));
    }

    text: seconds + "s"
    font.family: PeloraTheme.figures
    font.pixelSize: 12
    color: PeloraTheme.text
    onSinceChanged: count()
    Accessible.role: Accessible.StaticText
    Accessible.name: text

    Timer {
        interval: 1000
        repeat: true
        running: elapsed.Sight.seen
        triggeredOnStart: true
        onTriggered: elapsed.count()
    }
}
