pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Reports

// What the charges come to: over time, and by what they were for.
ColumnLayout {
    id: view

    required property costSummary summary
    required property var bars // of its chart
    readonly property bool narrow: width < 640

    spacing: 18

    GridLayout {
        columns: view.narrow ? 2 : 4
        columnSpacing: 12
        rowSpacing: 12

        Repeater {
            model: view.summary.tiles

            Rectangle {
                id: tile

                required property costTile modelData
                required property int index

                Layout.fillWidth: true
                Layout.preferredWidth: 1 // equal shares
                implicitHeight: texts.height + 28
                radius: 6
                color: PeloraTheme.elevated
                border.color: PeloraTheme.border
                Accessible.role: Accessible.StaticText
                Accessible.name: modelData.title + ", " + modelData.value + ", " + modelData.detail

                Column {
                    id: texts

                    x: 14
                    y: 14
                    width: parent.width - 28
                    spacing: 4

                    Text {
                        text: tile.modelData.title
                        font.pixelSize: 10
                        font.weight: Font.Medium
                        font.letterSpacing: 1.2
                        font.capitalization: Font.AllUppercase
                        color: PeloraTheme.secondary
                    }
                    Text {
                        width: parent.width
                        text: tile.modelData.value
                        fontSizeMode: Text.HorizontalFit
                        minimumPixelSize: 12
                        font: PeloraTheme.tabular(Qt.font({ pixelSize: 26, weight: Font.DemiBold }))
                        color: tile.index ? PeloraTheme.text : PeloraTheme.rose
                    }
                    Text {
                        text: tile.modelData.detail
                        font: PeloraTheme.callout
                        color: PeloraTheme.secondary
                    }
                }
            }
        }
    }
    CostCard {
        Layout.fillWidth: true
        title: "Spend over time"
        detail: view.summary.overTime

        SpendChartView {
            Layout.fillWidth: true
            chart: view.summary.chart
            bars: view.bars
        }
    }
    GridLayout {
        columns: view.narrow ? 1 : 2
        columnSpacing: 12
        rowSpacing: 12

        CostCard {
            Layout.fillWidth: true
            Layout.preferredWidth: 1
            Layout.alignment: Qt.AlignTop
            title: "By model"
            detail: view.summary.byModel

            CostBars {
                parts: view.summary.models
                more: view.summary.moreModels
            }
        }
        ColumnLayout {
            Layout.preferredWidth: 1
            Layout.alignment: Qt.AlignTop
            spacing: 12

            CostCard {
                Layout.fillWidth: true
                visible: view.summary.projects.length
                title: "By project"

                CostBars {
                    parts: view.summary.projects
                    more: view.summary.moreProjects
                }
            }
            CostCard {
                Layout.fillWidth: true
                visible: view.summary.payment.length
                title: "How it was paid"

                CostSplit { parts: view.summary.payment }
            }
            Item { Layout.fillWidth: true } // keeps its half of the row
        }
    }
    RowLayout {
        visible: view.summary.unpriced
        spacing: 6

        Symbol {
            name: "info.circle"
            size: 12
            color: PeloraTheme.warning
        }
        PeloraText {
            Layout.fillWidth: true
            text: view.summary.unpriced
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.warning
        }
    }
    PeloraText {
        Layout.fillWidth: true
        text: view.summary.explanation
        wrapMode: Text.Wrap
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
}
