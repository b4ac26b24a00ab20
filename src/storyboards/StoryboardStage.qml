pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Jobs
import Pelora.Storyboards

// How far a film is: a reel of its shots where its clips will play, or a few words over what plays.
Item {
    id: stage

    required property StoryboardStageViewModel view
    property bool compact: false

    Item {
        id: room

        anchors.fill: parent
        anchors.margins: 16
        visible: !stage.compact && stage.view.progress

        PeloraText {
            anchors.centerIn: parent
            visible: !stage.view.count
            text: "Add a shot to begin."
            font: PeloraTheme.callout
            color: Qt.rgba(1, 1, 1, 0.8)
        }
        Column {
            anchors.centerIn: parent
            visible: stage.view.count
            spacing: 10

            Grid {
                id: reel

                readonly property real most: room.height - words.height - parent.spacing // its height
                // The answers depend on how many frames there are, and on their shape.
                readonly property real frameWidth: stage.view.count && stage.view.shape
                    ? stage.view.frameWidth(columns, room.width, most, spacing) : 0

                columns: stage.view.count && stage.view.shape ? stage.view.columns(room.width, most, spacing) : 1
                spacing: 8

                Repeater {
                    model: stage.compact ? null : stage.view.frames

                    Rectangle {
                        id: frame

                        required property stageFrame row

                        width: reel.frameWidth
                        height: width / stage.view.shape
                        radius: 4
                        color: Qt.rgba(1, 1, 1, 0.08)
                        Accessible.role: Accessible.Graphic
                        Accessible.name: "Shot " + row.position

                        PeloraText {
                            anchors.centerIn: parent
                            visible: !frame.row.busy && !frame.row.type
                            text: frame.row.position
                            font.pixelSize: 17
                            color: Qt.rgba(1, 1, 1, 0.5)
                        }
                        AssetThumbnail {
                            anchors.fill: parent
                            visible: !frame.row.busy && frame.row.type
                            clear: true
                            type: frame.row.type
                            url: frame.row.picture
                            topRadius: 4
                            bottomRadius: 4
                        }
                        GeneratingBackdrop {
                            anchors.fill: parent
                            visible: frame.row.busy
                            seed: frame.row.position
                        }
                        GeneratingBar {
                            x: 8
                            y: parent.height - height - 6
                            width: parent.width - 16
                            visible: frame.row.busy
                        }
                    }
                }
            }
            PeloraText {
                id: words

                anchors.horizontalCenter: parent.horizontalCenter
                text: stage.view.progress
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: Qt.rgba(1, 1, 1, 0.8)
            }
        }
    }

    Rectangle {
        x: 10
        y: 10
        width: small.implicitWidth + 16
        height: small.implicitHeight + 10
        visible: stage.compact && stage.view.progress && !stage.view.complete
        radius: 4
        color: Qt.rgba(0, 0, 0, 0.6)

        Column {
            id: small

            x: 8
            y: 5
            spacing: 5

            PeloraText {
                text: stage.view.progress
                font: PeloraTheme.tabular(PeloraTheme.subheadline)
                color: "white"
            }
            GeneratingBar {
                width: parent.width
                visible: stage.view.busy
            }
        }
    }
}
