pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Reports

// What the dearest have cost, each above a bar.
ColumnLayout {
    id: bars

    required property var parts // CostShare
    required property string more

    spacing: 10

    Repeater {
        model: bars.parts

        ColumnLayout {
            id: line

            required property costShare modelData

            spacing: 4
            Accessible.role: Accessible.StaticText
            Accessible.name: modelData.name + ", " + modelData.count + modelData.amount

            RowLayout {
                spacing: 8

                Text {
                    Layout.fillWidth: true
                    text: line.modelData.name
                    textFormat: Text.PlainText
                    elide: Text.ElideRight
                    horizontalAlignment: Text.AlignLeft
                    font.pixelSize: 12
                    font.weight: Font.Medium
                    color: PeloraTheme.text
                }
                CostAmount { part: line.modelData }
            }
            Rectangle {
                Layout.fillWidth: true
                implicitHeight: 5
                radius: height / 2
                color: Qt.alpha(PeloraTheme.border, 0.6)

                Rectangle {
                    width: Math.max(3, parent.width * line.modelData.share)
                    height: parent.height
                    radius: height / 2
                    color: PeloraTheme.rose
                }
            }
        }
    }
    PeloraText {
        visible: text
        text: bars.more
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
}
