pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Reports

// The parts of a whole: one bar in pieces, and what each of them is.
ColumnLayout {
    id: split

    required property var parts // CostShare

    spacing: 10

    CostPalette { id: colours }
    Row {
        id: bar

        Layout.fillWidth: true
        Layout.preferredHeight: 10
        spacing: 2
        clip: true

        Repeater {
            model: split.parts

            Rectangle {
                required property costShare modelData
                required property int index

                width: Math.max(3, modelData.share * (bar.width - 2 * (split.parts.length - 1)))
                height: 10
                radius: 3
                color: colours.payment[index % 4]
            }
        }
    }
    Repeater {
        model: split.parts

        RowLayout {
            id: line

            required property costShare modelData
            required property int index

            spacing: 6
            Accessible.role: Accessible.StaticText
            Accessible.name: modelData.name + ", " + modelData.badge + ", " + modelData.count + modelData.amount

            Rectangle {
                implicitWidth: 7
                implicitHeight: 7
                radius: 3.5
                color: colours.payment[line.index % 4]
            }
            Text {
                text: line.modelData.name
                textFormat: Text.PlainText
                font.pixelSize: 12
                color: PeloraTheme.text
            }
            CostBadge { text: line.modelData.badge }
            Item { Layout.fillWidth: true }
            CostAmount { part: line.modelData }
        }
    }
}
