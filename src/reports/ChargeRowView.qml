import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Reports

// One charge: what it was for, who paid, and how much.
Item {
    id: row

    required property chargeRow charge
    readonly property bool narrow: width < 520

    Accessible.role: Accessible.ListItem
    Accessible.name: charge.title + ", " + charge.detail + ", " + charge.payer + ", " + charge.cost
    Accessible.description: charge.note

    Rectangle {
        visible: row.y > 0
        width: parent.width
        height: 1
        color: PeloraTheme.border
    }
    RowLayout {
        anchors.fill: parent
        anchors.topMargin: 1
        spacing: 10

        AssetThumbnail {
            visible: !row.charge.symbol
            implicitWidth: 40
            implicitHeight: 40
            url: row.charge.picture
            type: row.charge.type
            topRadius: 4
            bottomRadius: 4
        }
        Rectangle {
            visible: row.charge.symbol
            implicitWidth: 40
            implicitHeight: 40
            radius: 4
            color: Qt.alpha(PeloraTheme.secondary, 0.12)

            Symbol {
                anchors.centerIn: parent
                name: row.charge.symbol
                size: 15
                color: PeloraTheme.secondary
            }
        }
        ColumnLayout {
            spacing: 2

            Text {
                Layout.fillWidth: true
                text: row.charge.title
                textFormat: Text.PlainText
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignLeft
                font.pixelSize: 12
                font.weight: Font.Medium
                color: PeloraTheme.text
            }
            Text {
                Layout.fillWidth: true
                text: row.charge.detail
                textFormat: Text.PlainText
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignLeft
                font: PeloraTheme.callout
                color: PeloraTheme.secondary
            }
        }
        // Where there is little room, who paid stands below what was paid.
        GridLayout {
            Layout.fillWidth: false
            columns: row.narrow ? 1 : 2
            layoutDirection: Qt.RightToLeft
            columnSpacing: 10
            rowSpacing: 3

            Text {
                Layout.minimumWidth: row.narrow ? 0 : 110
                Layout.fillWidth: true
                text: row.charge.cost
                horizontalAlignment: Text.AlignRight
                font: PeloraTheme.tabular(Qt.font({ pixelSize: 12, weight: Font.Medium }))
                color: PeloraTheme.text
                Tip.text: row.charge.note
            }
            CostBadge { text: row.charge.payer }
        }
    }
}
