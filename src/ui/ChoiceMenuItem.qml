import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// One entry of a `ChoiceMenu`.
T.MenuItem {
    id: item

    property bool ticked: false
    property bool destructive: false
    property string symbol
    property string keys // the shortcut that does the same
    property string detail
    // Columns that all entries of a menu keep free when one of them needs them
    readonly property bool tickColumn: menu?.tickColumn ?? false // qmllint disable
    readonly property bool symbolColumn: menu?.symbolColumn ?? false // qmllint disable

    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: 26
    leftPadding: 8
    rightPadding: subMenu ? 30 : 8
    opacity: enabled ? 1 : 0.45
    font: PeloraTheme.callout
    Accessible.name: text
    Accessible.checked: ticked

    contentItem: Item {
        implicitWidth: title.x + title.implicitWidth + (detail.visible ? 8 + detail.implicitWidth : 0)
            + (end.visible ? 28 + end.implicitWidth : 0)

        Symbol {
            anchors.verticalCenter: parent.verticalCenter
            visible: item.ticked
            name: "checkmark"
            size: 10
            bold: true
            color: PeloraTheme.rose
        }
        Symbol {
            x: item.tickColumn ? 20 : 0
            anchors.verticalCenter: parent.verticalCenter
            width: 16
            visible: item.symbol
            name: item.symbol
            color: item.destructive ? PeloraTheme.destructive : PeloraTheme.secondary
        }
        Text {
            id: title

            x: (item.tickColumn ? 20 : 0) + (item.symbolColumn ? 23 : 0)
            width: Math.min(implicitWidth, parent.width - x - (end.visible ? 16 + end.width : 0))
            anchors.verticalCenter: parent.verticalCenter
            text: item.text
            textFormat: Text.PlainText
            elide: Text.ElideRight
            font: item.font
            color: item.destructive ? PeloraTheme.destructive : PeloraTheme.text
        }
        Text {
            id: detail

            x: title.x + title.width + 8
            width: Math.min(implicitWidth, parent.width - x)
            anchors.verticalCenter: parent.verticalCenter
            visible: item.detail
            text: item.detail
            textFormat: Text.PlainText
            elide: Text.ElideMiddle
            font: item.font
            color: PeloraTheme.secondary
        }
        Text {
            id: end

            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            visible: item.keys
            text: item.keys
            textFormat: Text.PlainText
            font: item.font
            color: PeloraTheme.placeholder
        }
    }
    arrow: Symbol {
        x: item.width - width - 5
        y: (item.height - height) / 2
        visible: item.subMenu
        name: "chevron.right"
        color: PeloraTheme.secondary
    }
    background: Rectangle {
        radius: 4
        color: item.highlighted ? PeloraTheme.selection : "transparent"
    }
}
