pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Reports

// Spending over time in bars, with its amounts at the left and the dates below.
Item {
    id: view

    required property spendChart chart
    required property var bars // a list of spendBar
    readonly property real room: plot.width / Math.max(1, chart.places) // of one day or month

    component Label: Text {
        font: PeloraTheme.caption
        color: PeloraTheme.secondary
    }

    implicitHeight: 200
    Accessible.role: Accessible.Chart
    Accessible.name: "Spend over time"

    CostPalette { id: colours }
    Row {
        anchors.right: parent.right
        spacing: 12

        Repeater {
            model: [["Images", colours.rose], ["Video", colours.indigo], ["Assistant", colours.teal]]

            Row {
                id: kind

                required property var modelData

                spacing: 5

                Rectangle {
                    anchors.verticalCenter: parent.verticalCenter
                    width: 7
                    height: 7
                    radius: 3.5
                    color: kind.modelData[1]
                }
                Label { text: kind.modelData[0] }
            }
        }
    }
    Item {
        id: plot

        anchors.fill: parent
        anchors.topMargin: 26
        anchors.bottomMargin: 20
        anchors.leftMargin: amounts.childrenRect.width + 8

        Repeater {
            model: view.chart.amounts

            Rectangle {
                required property chartMark modelData

                y: Math.round(plot.height * (1 - modelData.at))
                width: plot.width
                height: 1
                color: Qt.alpha(PeloraTheme.border, 0.6)
            }
        }
        Repeater {
            model: view.chart.dates(plot.width, PeloraTheme.caption)

            Rectangle {
                id: mark

                required property chartMark modelData

                x: Math.round(modelData.at * view.room)
                width: 1
                height: plot.height
                color: Qt.alpha(PeloraTheme.border, 0.35)

                Label {
                    x: (view.room - width) / 2
                    y: plot.height + 5
                    text: mark.modelData.text
                }
            }
        }
        Repeater {
            model: view.bars

            Rectangle {
                required property spendBar row

                x: (row.place + 0.5) * view.room - width / 2
                y: plot.height * (1 - row.to)
                width: Math.max(1, Math.min(0.8 * view.room, 36))
                height: plot.height * (row.to - row.from)
                radius: Math.min(2, height / 2)
                color: colours.kinds[row.kind]
                Accessible.role: Accessible.StaticText
                Accessible.name: row.spoken
            }
        }
    }
    Item {
        id: amounts

        y: plot.y

        Repeater {
            model: view.chart.amounts

            Label {
                required property chartMark modelData

                y: plot.height * (1 - modelData.at) - height / 2
                text: modelData.text
            }
        }
    }
}
