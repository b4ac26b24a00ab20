pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// The whole seconds since a moment: "12s". Each digit has the same room, so that nothing jitters as it counts.
Row {
    id: elapsed

    required property date since
    property font font: PeloraTheme.callout
    property color color: PeloraTheme.text
    property int seconds: 0

    function count() {
        seconds = Math.max(0, Math.trunc((Date.now() - since.getTime()) / 1000));
    }

    onSinceChanged: count()
    Accessible.role: Accessible.StaticText
    Accessible.name: seconds + "s"

    TextMetrics {
        id: digit

        font: elapsed.font
        text: "0"
    }
    Repeater {
        model: (elapsed.seconds + "s").split("")

        Text {
            required property string modelData

            width: modelData === "s" ? implicitWidth : digit.advanceWidth
            horizontalAlignment: Text.AlignHCenter
            text: modelData
            font: elapsed.font
            color: elapsed.color
        }
    }
    Timer {
        interval: 1000
        repeat: true
        running: elapsed.visible
        triggeredOnStart: true
        onTriggered: elapsed.count()
    }
}
