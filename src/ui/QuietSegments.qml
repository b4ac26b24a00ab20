pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// One of a few values, all in sight, among other buttons. Where there is little room, their symbols do.
Item {
    id: picker

    required property var choices // each with a value, a label, a symbol, and perhaps a tip
    required property string selection
    required property string title // for assistive technology: what is chosen here
    property bool compact: false

    signal chosen(string value)

    // Gives it its width at once, which a row does only later.
    function forceLayout() {
        row.forceLayout();
    }

    implicitWidth: row.implicitWidth + 4
    implicitHeight: 28
    Accessible.role: Accessible.Grouping
    Accessible.name: title

    Rectangle {
        anchors.fill: parent
        radius: 4
        color: "transparent"
        border.color: PeloraTheme.border
    }
    Row {
        id: row

        x: 2
        y: 2
        spacing: 2

        Repeater {
            model: picker.choices

            OptionButton {
                id: segment

                required property var modelData

                implicitWidth: implicitContentWidth + 14
                implicitHeight: 24
                checked: modelData.value === picker.selection
                Accessible.name: modelData.label
                Tip.text: modelData.tip ?? (picker.compact ? modelData.label : "")
                onClicked: picker.chosen(modelData.value)

                contentItem: AccentIconLabelStyle {
                    symbol: segment.modelData.symbol
                    text: picker.compact ? "" : segment.modelData.label
                    font.pixelSize: 11
                    font.weight: segment.checked ? Font.DemiBold : Font.Normal
                    color: segment.checked ? PeloraTheme.rose : PeloraTheme.secondary
                    symbolColor: color
                }
                background: Rectangle {
                    radius: 4
                    color: segment.checked ? PeloraTheme.selection : hover.inside ? Qt.alpha(PeloraTheme.selection, 0.5) : "transparent"

                    FocusRing { visible: segment.activeFocus }
                }

                QuietHover { id: hover }
            }
        }
    }
}
