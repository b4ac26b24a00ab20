import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs

// The card of a job that is queued or running.
Item {
    id: face

    required property JobCardViewModel view
    required property bool tabbable

    component Detail: PeloraText {
        elide: Text.ElideRight
        maximumLineCount: 1
        font.pixelSize: 11
        color: PeloraTheme.secondary
    }

    Item {
        id: area

        readonly property bool referenced: reference.drawn

        width: parent.width
        height: parent.height - 50
        layer.enabled: visible
        layer.effect: Toned { topRadius: 8 }

        AssetThumbnail {
            anchors.fill: parent
            visible: face.view.liesUnderClip
            url: face.view.referenceThumbnail
            type: "image"
        }
        GeneratingWaveform {
            anchors.bottom: parent.bottom
            width: parent.width
            height: rising ? Math.max(0.42 * parent.height, 36) : parent.height
            visible: face.view.makesSound
            opacity: rising ? 0.92 : 1
            seed: face.view.seed
            rising: face.view.liesUnderClip
        }
        Item {
            anchors.fill: parent
            visible: !face.view.makesSound

            // Drawn tiny and enlarged, which blurs it.
            CachedPicture {
                id: reference

                width: 7
                height: 6
                url: face.view.referenceThumbnail
            }
            Toned {
                anchors.fill: parent
                visible: area.referenced
                brightness: 0.75
                spread: Qt.point(0.5 / reference.width, 0.5 / reference.height)
                source: ShaderEffectSource {
                    sourceItem: reference
                    hideSource: true
                    smooth: true
                }
            }
            GeneratingBackdrop {
                anchors.fill: parent
                opacity: area.referenced ? 0.62 : 1
                seed: face.view.seed
            }
            GeneratingSparkle { anchors.centerIn: parent }
        }
    }
    Rectangle {
        anchors.centerIn: cancel
        width: 23
        height: 23
        radius: 11.5
        color: Qt.rgba(0, 0, 0, cancel.lit ? 0.7 : 0.45)
    }
    JobCardButton {
        id: cancel

        x: parent.width - width - 5
        y: 5
        symbol: "xmark"
        size: 11
        symbolColor: "white"
        tip: "Cancel generation"
        tabbable: face.tabbable
        onClicked: face.view.cancel()
    }
    GeneratingBar {
        x: 10
        y: area.height - height - 6
        width: parent.width - 20
    }
    Rectangle {
        y: area.height
        width: parent.width
        height: 1
        color: PeloraTheme.border
    }
    PeloraText {
        x: 10
        y: area.height + 9
        width: parent.width - 20
        text: face.view.title
        elide: Text.ElideRight
        font.weight: Font.DemiBold
    }
    RowLayout {
        x: 10
        y: area.height + 27
        width: parent.width - 20
        spacing: 4

        Detail {
            Layout.fillWidth: true
            Layout.maximumWidth: Math.ceil(implicitWidth)
            text: face.view.modelName
        }
        Detail { text: "·" }
        Detail {
            Layout.fillWidth: true
            text: face.view.problem
        }
        ElapsedTime {
            since: face.view.started
            font.pixelSize: 11
            color: PeloraTheme.secondary
        }
    }
}
