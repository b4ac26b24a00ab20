import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Inspector

// A part of a sound: one button plays it, the other one opens it.
ColumnLayout {
    id: line

    required property Inspector inspector
    required property var row // SoundPart

    Layout.fillWidth: true
    spacing: 4

    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: line.row.run
        wrapMode: Text.Wrap
        font.pixelSize: 10
        font.weight: Font.DemiBold
        color: PeloraTheme.secondary
    }
    LinkedItemRow {
        Layout.fillWidth: true
        visible: there
        inspector: line.inspector
        row: line.row.source
    }
    RowLayout {
        spacing: 8

        SymbolButton {
            side: 22
            symbol: line.row.playing ? "pause.fill" : "play.fill"
            size: 9
            symbolColor: PeloraTheme.rose
            tip: line.row.playing ? `Pause ${line.row.name}` : `Play ${line.row.name} in the main window`
            lit: false
            onClicked: line.inspector.playSound(line.row.asset)

            Rectangle {
                z: -1
                anchors.fill: parent
                radius: 11
                color: Qt.alpha(PeloraTheme.rose, line.row.playing ? 0.3 : 0.15)
            }
        }
        T.AbstractButton {
            id: select

            Layout.fillWidth: true
            implicitHeight: 24
            enabled: !line.row.inspected
            focusPolicy: Qt.TabFocus
            Accessible.name: line.row.name
            Tip.text: line.row.inspected ? "This sound" : `Select ${line.row.name}`
            Keys.onReturnPressed: clicked()
            onClicked: line.inspector.open(line.row.asset)
            onDoubleClicked: { } // by then, another part may stand here

            contentItem: RowLayout {
                PeloraText {
                    Layout.fillWidth: true
                    text: line.row.name
                    elide: Text.ElideRight
                    font.weight: line.row.inspected ? Font.DemiBold : Font.Normal
                }
                PeloraText {
                    text: line.row.length
                    font: PeloraTheme.tabular(PeloraTheme.subheadline)
                    color: PeloraTheme.secondary
                }
                Symbol {
                    visible: !line.row.inspected
                    name: "chevron.right"
                    size: 9
                    color: PeloraTheme.rose
                }
            }
            background: Rectangle {
                radius: 5
                color: Qt.alpha(PeloraTheme.text, hover.inside && select.enabled ? 0.07 : 0)

                FocusRing { visible: select.activeFocus }
            }

            QuietHover { id: hover }
        }
    }
}
