pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Jobs

// The light of a `WorkingOverlay`.
Item {
    id: lights

    required property int work
    required property list<rect> marks
    required property url picture
    required property int seed
    required property real footing

    readonly property bool edit: work === InPlaceWork.Edit

    MotionClock { id: clock }
    Mosaic {
        anchors.fill: parent
        visible: lights.work === InPlaceWork.Upscale && !PeloraTheme.reduceMotion
        url: visible ? lights.picture : ""
        phase: clock.now % 4.2 / 4.2
    }
    Sheen {
        anchors.fill: parent
        visible: lights.edit || lights.work === InPlaceWork.Animate || lights.work === InPlaceWork.ContinueClip
        now: clock.now
        period: lights.edit ? 2.6 : 3.2
        peak: lights.edit ? 0.13 : 0.16
        way: lights.edit ? Qt.point(1, 0) : Qt.point(1, 1)
    }
    // The sound of a clip comes into being along its lower edge.
    GeneratingWaveform {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: lights.footing
        width: parent.width
        height: Math.max(0.3 * parent.height, 60)
        visible: lights.work === InPlaceWork.ClipSound || lights.work === InPlaceWork.ClipMusic
        opacity: 0.92
        seed: lights.seed
        large: true
        rising: true
        sinking: lights.footing > 0
    }
    // The scan of a cut-out goes to and fro.
    Rectangle {
        x: parent.width * (PeloraTheme.reduceMotion ? 0.5 : 0.5 - 0.5 * Math.cos(2 * Math.PI * clock.now / 3.4)) - width / 2
        width: 46
        height: parent.height
        visible: lights.work === InPlaceWork.CutOut
        gradient: Gradient {
            orientation: Gradient.Horizontal

            GradientStop { position: 0; color: "#00ffffff" }
            GradientStop { position: 0.5; color: "#80ffffff" }
            GradientStop { position: 1; color: "#00ffffff" }
        }

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 1.5
            height: parent.height
            color: "#e6ffffff"
        }
    }
    Repeater {
        model: lights.work === InPlaceWork.EditMarked ? lights.marks : []

        Item {
            id: mark

            required property int index
            required property rect modelData

            x: lights.width * modelData.x
            y: lights.height * modelData.y
            width: lights.width * modelData.width
            height: lights.height * modelData.height

            Sheen {
                anchors.fill: parent
                now: clock.now + 0.7 * mark.index
                period: 2.2
                peak: 0.22
            }
            LightRing {
                anchors.fill: parent
                now: clock.now + mark.index
                line: 2.5
                halo: 7.5
                blur: 9
            }
        }
    }
    LightRing {
        anchors.fill: parent
        visible: lights.work !== InPlaceWork.EditMarked
        now: clock.now
        line: lights.edit ? 2 : 3
        halo: lights.edit ? 6 : 9
        blur: lights.edit ? 10 : 14
    }
}
