import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// How a job stands, or why it has ended, and what that has cost.
Rectangle {
    id: card

    required property JobInspectorViewModel view
    readonly property color accent: view.stopped ? PeloraTheme.warning : PeloraTheme.rose

    implicitHeight: lines.implicitHeight + 20
    radius: 4
    color: Qt.alpha(accent, 0.1)
    border.color: Qt.alpha(accent, 0.35)

    ColumnLayout {
        id: lines

        anchors.fill: parent
        anchors.margins: 10
        spacing: 5

        RowLayout {
            spacing: 6

            Symbol {
                visible: name
                name: card.view.active ? "sparkle" : card.view.stopped ? "exclamationmark.triangle.fill" : ""
                size: 12
                color: card.accent
            }
            PeloraText {
                text: card.view.title
                font.pixelSize: 12
                font.weight: Font.DemiBold
                color: card.accent
            }
        }
        SelectableText {
            Layout.fillWidth: true
            text: card.view.problem
            font.pixelSize: 12
            wrapMode: TextEdit.WrapAtWordBoundaryOrAnywhere
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: card.view.moneyNote
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }
}
