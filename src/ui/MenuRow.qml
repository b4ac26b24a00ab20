import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui

// A row of a popover that looks like a menu, with room for a second line.
T.AbstractButton {
    id: row

    property string detail
    property string symbol
    property var ticked // undefined: no column for the tick
    property bool lit: hover.inside || visualFocus

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    horizontalPadding: 8
    verticalPadding: 6
    font: PeloraTheme.callout
    opacity: enabled ? 1 : 0.45
    focusPolicy: Qt.TabFocus
    Accessible.name: text
    Accessible.description: detail
    Accessible.checked: ticked === true
    Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    Keys.onDownPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onUpPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

    contentItem: RowLayout {
        spacing: 7

        Symbol {
            Layout.alignment: Qt.AlignTop
            Layout.preferredHeight: title.height
            visible: row.ticked !== undefined
            opacity: row.ticked ? 1 : 0
            name: "checkmark"
            size: 10
            bold: true
            color: PeloraTheme.rose
        }
        Symbol {
            Layout.alignment: Qt.AlignTop
            Layout.preferredWidth: 16
            Layout.preferredHeight: title.height
            visible: row.symbol
            name: row.symbol
            color: PeloraTheme.secondary
        }
        Column {
            Layout.fillWidth: true
            Layout.rightMargin: 8
            spacing: 2

            Text {
                id: title

                width: parent.width
                text: row.text
                textFormat: Text.PlainText
                elide: Text.ElideRight
                font: row.font
                color: PeloraTheme.text
            }
            Text {
                width: parent.width
                visible: row.detail
                text: row.detail
                textFormat: Text.PlainText
                wrapMode: Text.Wrap
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
        }
    }
    background: Rectangle {
        radius: 4
        color: row.lit ? PeloraTheme.selection : "transparent"
    }

    QuietHover { id: hover }
}
