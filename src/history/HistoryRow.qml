import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.History

// One generation: its pictures, its story, and what can be done with it.
Item {
    id: row

    required property HistoryViewModel view
    required property historyEntry entry
    readonly property color tint: entry.active ? PeloraTheme.rose : entry.failed ? PeloraTheme.warning : PeloraTheme.secondary

    signal menuAsked

    component Label: PeloraText {
        Layout.alignment: Qt.AlignTop
        Layout.preferredWidth: 68
        Layout.topMargin: 2
        font.pixelSize: 10
        font.weight: Font.DemiBold
        font.letterSpacing: 0.6
        font.capitalization: Font.AllUppercase
        color: PeloraTheme.secondary
    }
    component Value: PeloraText {
        Layout.fillWidth: true
        font: PeloraTheme.callout
        wrapMode: Text.Wrap
    }

    implicitHeight: Math.max(pictures.height, story.height) + 33
    Accessible.role: Accessible.ListItem
    Accessible.name: entry.spoken

    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton
        onClicked: row.menuAsked()
    }
    HistoryPictures {
        id: pictures

        x: 16
        anchors.verticalCenter: parent.verticalCenter
        view: row.view
        entry: row.entry
        tint: row.tint
    }
    ColumnLayout {
        id: story

        anchors.verticalCenter: parent.verticalCenter
        anchors.left: pictures.right
        anchors.right: parent.right
        anchors.margins: 16
        spacing: 10

        RowLayout {
            spacing: 8

            PeloraText {
                Layout.fillWidth: true
                text: row.entry.date
                font.weight: Font.DemiBold
            }
            Rectangle {
                implicitWidth: status.implicitWidth + 16
                implicitHeight: status.implicitHeight + 4
                radius: height / 2
                color: Qt.alpha(row.tint, 0.14)

                PeloraText {
                    id: status

                    anchors.centerIn: parent
                    text: row.entry.status
                    font.pixelSize: 11
                    font.weight: Font.Medium
                    color: row.tint
                }
            }
        }
        GridLayout {
            columns: 2
            columnSpacing: 14
            rowSpacing: 7

            Label { text: "Model" }
            Value {
                text: row.entry.model
                font.weight: Font.Medium
                Tip.text: row.entry.modelID
            }
            Label { text: "Prompt" }
            SelectableText {
                Layout.fillWidth: true
                text: row.entry.prompt
                color: row.entry.hasPrompt ? PeloraTheme.text : PeloraTheme.secondary
            }
            Label { text: row.entry.outcomeTitle }
            SelectableText {
                Layout.fillWidth: true
                text: row.entry.outcome
                color: row.entry.hasError ? PeloraTheme.warning : PeloraTheme.text
            }
            Label { text: "Cost" }
            Value {
                text: row.entry.cost
                font: PeloraTheme.tabular(PeloraTheme.callout)
            }
            Label { text: "Paid With" }
            Value { text: row.entry.paidWith }
        }
        HistoryActions {
            Layout.fillWidth: true
            view: row.view
            entry: row.entry
        }
        SelectableText {
            Layout.fillWidth: true
            visible: row.entry.open
            text: row.entry.details
            font.family: "monospace"
            font.pixelSize: 11
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: PeloraTheme.border
    }
}
