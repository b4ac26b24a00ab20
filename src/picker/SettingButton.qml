import QtQuick
import Pelora.Ui
import Pelora.Picker

// A setting as a button.
PeloraButton {
    id: button

    required property settingChip chip
    property bool compact: false // there is little room
    property bool outlined: false

    implicitHeight: 28
    font.pixelSize: 11
    font.weight: outlined ? Font.DemiBold : Font.Normal
    text: compact ? chip.shortText : chip.text
    tip: chip.tip
    Accessible.name: chip.spoken
    Accessible.checkable: chip.toggles
    Accessible.checked: chip.toggles && !chip.quiet

    contentItem: AccentIconLabelStyle {
        symbol: button.chip.symbol
        text: button.text
        font: button.font
        color: button.chip.quiet ? PeloraTheme.secondary : PeloraTheme.text
        symbolColor: button.chip.quiet ? PeloraTheme.secondary : PeloraTheme.rose
    }

    Rectangle {
        anchors.fill: parent
        visible: button.outlined
        radius: 4
        color: "transparent"
        border.color: Qt.alpha(PeloraTheme.rose, 0.7)
    }
}
