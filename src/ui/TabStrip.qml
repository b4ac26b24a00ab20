pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// The views between which a part of a window switches. One alone needs no tab.
Rectangle {
    id: strip

    required property var tabs // Choice
    property bool compact: false // symbols only

    implicitWidth: row.implicitWidth + 4
    implicitHeight: 30
    visible: tabs.length > 1
    radius: 4
    color: PeloraTheme.sidebar

    Row {
        id: row

        x: 2
        y: 2
        spacing: 2

        Repeater {
            model: strip.tabs

            T.AbstractButton {
                id: tab

                required property var modelData

                implicitWidth: implicitContentWidth + 16
                implicitHeight: 26
                checked: modelData.selected
                font.family: PeloraTheme.body.family
                font.pixelSize: 11
                font.weight: checked ? Font.Medium : Font.Normal
                focusPolicy: Qt.TabFocus
                Accessible.role: Accessible.PageTab
                Accessible.name: modelData.title
                Accessible.selected: checked
                Tip.text: modelData.title + (modelData.keys ? " · " + modelData.keys : "")
                onClicked: modelData.choose()

                contentItem: AccentIconLabelStyle {
                    symbol: tab.modelData.symbol
                    text: strip.compact ? "" : tab.modelData.title
                    font: tab.font
                    color: tab.checked ? PeloraTheme.rose : PeloraTheme.text
                    symbolColor: color
                }
                background: Rectangle {
                    radius: 3
                    color: tab.checked || hover.inside ? PeloraTheme.selection : "transparent"
                    border.width: tab.checked ? 1 : 0
                    border.color: Qt.alpha(PeloraTheme.rose, 0.7)

                    FocusRing { visible: tab.visualFocus }
                }

                QuietHover { id: hover }
            }
        }
    }
}
