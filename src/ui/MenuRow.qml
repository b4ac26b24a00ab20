import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui

// A row of a popover that looks like a menu.
T.AbstractButton {
    id: row

    property string symbol
    property bool lit: hover.inside || visualFocus || activeFocus && Keyboard.tabbed

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    horizontalPadding: 8
    verticalPadding: 6
    font: PeloraTheme.callout
    opacity: enabled ? 1 : 0.45
    focusPolicy: Qt.TabFocus
    Accessible.name: text
    Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    Keys.onDownPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onUpPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

    contentItem: RowLayout {
        spacing: 7

        Symbol {
            Layout.preferredWidth: 16
            Layout.preferredHeight: title.height
            visible: row.symbol
            name: row.symbol
            color: PeloraTheme.secondary
        }
        Text {
            id: title

            Layout.fillWidth: true
            Layout.rightMargin: 8
            text: row.text
            textFormat: Text.PlainText
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignLeft
            font: row.font
            color: PeloraTheme.text
        }
    }
    background: Rectangle {
        radius: 4
        color: row.lit ? PeloraTheme.selection : "transparent"
    }

    QuietHover { id: hover }
}
