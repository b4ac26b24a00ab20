import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui

// A place or a project of the sidebar.
T.AbstractButton {
    id: row

    required property string symbol
    property string count
    property color countColor: PeloraTheme.secondary
    property bool selected: false
    property bool passed: false // by the arrow keys: Tab leads to it
    property bool opensByReturn: passed
    property bool called: false // the keyboard comes back from a button of the sidebar
    property bool targeted: false // by files that are being dragged

    signal returned // Return was pressed, which doesn't open it

    function takeKeyboard() {
        if (called)
            forceActiveFocus(Qt.TabFocusReason);
    }

    implicitHeight: 30
    leftPadding: 10
    rightPadding: 10
    focusPolicy: passed ? Qt.TabFocus : Qt.NoFocus
    focus: selected // a screen reader follows the arrow keys
    onCalledChanged: Qt.callLater(takeKeyboard) // qmllint disable
    Accessible.name: text
    Accessible.description: targeted ? "Drop target" : selected ? `Selected ${count}`.trim() : count
    Accessible.selected: selected
    Tip.text: title.truncated ? text : ""
    // Under a desktop's theme the button itself would always take these keys for a click.
    Keys.onReturnPressed: opensByReturn ? clicked() : returned()
    Keys.onEnterPressed: opensByReturn ? clicked() : returned()

    contentItem: RowLayout {
        spacing: 9

        Symbol {
            Layout.preferredWidth: 18
            name: row.symbol
            size: 13
            color: row.selected || row.targeted ? PeloraTheme.rose : PeloraTheme.secondary
        }
        Text {
            id: title

            Layout.fillWidth: true
            text: row.text
            textFormat: Text.PlainText
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignLeft
            font.pixelSize: 12
            font.weight: row.selected ? Font.Medium : Font.Normal
            color: PeloraTheme.text
        }
        Text {
            visible: text
            text: row.count
            font: PeloraTheme.tabular(PeloraTheme.subheadline)
            color: row.countColor
        }
    }
    background: Rectangle {
        radius: 4
        color: row.selected || row.targeted ? PeloraTheme.selection : Qt.alpha(PeloraTheme.text, hover.inside ? 0.05 : 0)
        border.width: row.targeted ? 2 : row.activeFocus ? 1 : 0
        border.color: Qt.alpha(PeloraTheme.rose, row.targeted ? 1 : 0.7)
    }

    QuietHover { id: hover }
}
