pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// One of a few values, all in sight.
Item {
    id: picker

    required property var choices // ChipChoice
    required property string selection
    required property string title // for assistive technology: what is chosen here

    signal chosen(string value)

    // Segments that say the same when the choices are read again stay, with the keyboard on them.
    property string said
    function read() {
        const saying = Array.from(choices, choice => [choice.value, choice.label, choice.symbol, choice.enabled].join("\n")).join("\n");
        if (saying === said)
            return;
        said = saying;
        segments.model = choices;
    }
    onChoicesChanged: read()
    Component.onCompleted: read()

    implicitWidth: row.implicitWidth + 4
    implicitHeight: 26
    opacity: enabled ? 1 : 0.5
    Accessible.role: Accessible.Grouping
    Accessible.name: title

    Rectangle {
        anchors.fill: parent
        radius: 6
        color: PeloraTheme.mix(PeloraTheme.control, PeloraTheme.window, 0.5)
        border.color: PeloraTheme.controlBorder
    }
    Row {
        id: row

        x: 2
        y: 2

        Repeater {
            id: segments

            OptionButton {
                id: segment

                required property var modelData

                implicitWidth: implicitContentWidth + 22
                implicitHeight: 22
                enabled: modelData.enabled
                checked: modelData.value === picker.selection
                text: modelData.label
                onClicked: picker.chosen(modelData.value)

                contentItem: AccentIconLabelStyle {
                    symbol: segment.modelData.symbol
                    text: segment.text
                    font.pixelSize: 12
                    font.weight: Font.Medium
                    color: segment.checked ? "white" : PeloraTheme.text
                    symbolColor: color
                    opacity: segment.enabled || !picker.enabled ? 1 : 0.45
                }
                background: Rectangle {
                    radius: 4
                    color: segment.checked ? PeloraTheme.rose : hover.inside ? PeloraTheme.selection : "transparent"

                    FocusRing { visible: segment.activeFocus }
                }

                QuietHover { id: hover }
            }
        }
    }
}
