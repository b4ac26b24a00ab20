import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Picker

// A model of the provider's list, and the button that adds it.
Item {
    id: entry

    required property ModelBrowserViewModel view
    required property modelBrowserItem row

    implicitHeight: columns.implicitHeight + 18

    RowLayout {
        id: columns

        y: 8
        width: parent.width
        spacing: 10
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        ColumnLayout {
            Layout.alignment: Qt.AlignTop
            spacing: 3

            PeloraText {
                Layout.fillWidth: true
                text: entry.row.name
                elide: Text.ElideRight
                font.weight: Font.Medium
            }
            SelectableText {
                Layout.fillWidth: true
                text: entry.row.id
                font.family: "monospace"
                font.pixelSize: 11
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: entry.row.summary
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: entry.row.problem
                wrapMode: Text.Wrap
                color: PeloraTheme.warning
            }
        }
        Spinner {
            Layout.alignment: Qt.AlignTop
            visible: entry.row.adding
        }
        PeloraText {
            Layout.alignment: Qt.AlignTop
            visible: entry.row.builtIn
            text: "Built in"
            color: PeloraTheme.secondary
        }
        PeloraButton {
            Layout.alignment: Qt.AlignTop
            visible: !entry.row.adding && !entry.row.builtIn
            enabled: entry.row.added || entry.view.canAdd
            text: entry.row.added ? "Remove" : "Add"
            onClicked: entry.row.added ? entry.view.remove(entry.row.id) : entry.view.add(entry.row.id)
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: Qt.alpha(PeloraTheme.border, 0.6)
    }
}
