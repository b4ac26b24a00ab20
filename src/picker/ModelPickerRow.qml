pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Picker

// A model to choose.
PickerRow {
    id: entry

    required property modelPickerItem row

    signal menuAsked
    signal removeAsked

    marked: row.marked
    available: row.available
    implicitHeight: content.implicitHeight + 10
    Accessible.name: row.spoken
    Accessible.description: row.note
    Tip.text: row.hint

    ColumnLayout {
        id: content

        x: 6
        y: 5
        width: parent.width - x - (entry.row.removable ? 30 : 6)
        opacity: entry.row.available ? 1 : 0.55
        spacing: 2

        RowLayout {
            spacing: 8

            Symbol {
                Layout.preferredWidth: 16
                name: entry.several ? (entry.row.marked ? "checkmark.square.fill" : "square")
                    : entry.row.marked ? "largecircle.fill.circle" : "circle"
                color: entry.row.marked ? PeloraTheme.rose : PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                text: entry.row.name
                elide: Text.ElideRight
            }
            Rectangle {
                visible: entry.row.badge
                implicitWidth: badge.implicitWidth + 8
                implicitHeight: badge.implicitHeight + 3
                radius: 3
                color: "transparent"
                border.color: Qt.alpha(PeloraTheme.rose, 0.45)

                PeloraText {
                    id: badge

                    anchors.centerIn: parent
                    text: entry.row.badge
                    font.pixelSize: 9
                    font.weight: Font.DemiBold
                    font.letterSpacing: 0.6
                    color: PeloraTheme.rose
                }
            }
            Item { Layout.fillWidth: true }
            Spinner {
                visible: entry.row.adding
                implicitWidth: 12
                implicitHeight: 12
            }
            CreditText {
                visible: !entry.row.adding
                plain: entry.row.price
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
        }
        PeloraText {
            Layout.fillWidth: true
            Layout.leftMargin: 24
            visible: text
            text: entry.row.note
            elide: Text.ElideRight
            font: PeloraTheme.subheadline
            color: entry.row.failed ? PeloraTheme.warning : PeloraTheme.secondary
        }
        Row {
            Layout.leftMargin: 24
            Layout.topMargin: 1
            spacing: 4

            Repeater {
                model: entry.row.constraints

                Rectangle {
                    required property string modelData

                    width: chip.implicitWidth + 10
                    height: chip.implicitHeight + 3
                    radius: 3
                    color: Qt.alpha(PeloraTheme.secondary, 0.12)

                    PeloraText {
                        id: chip

                        anchors.centerIn: parent
                        text: parent.modelData
                        font.pixelSize: 10
                        font.weight: Font.Medium
                        color: PeloraTheme.secondary
                    }
                }
            }
        }
    }
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton
        onClicked: entry.menuAsked()
    }
    SymbolButton {
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        anchors.rightMargin: 4
        visible: entry.row.removable
        side: 22
        symbol: "xmark.circle.fill"
        symbolColor: PeloraTheme.secondary
        tip: entry.row.removeTip
        focusPolicy: Qt.NoFocus
        onClicked: entry.removeAsked()
    }
}
