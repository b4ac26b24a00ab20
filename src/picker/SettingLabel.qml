import QtQuick
import Pelora.Ui
import Pelora.Picker

// A setting that the model chooses itself.
Rectangle {
    id: label

    required property settingChip chip
    required property bool compact

    implicitWidth: face.implicitWidth + 16
    implicitHeight: 28
    radius: 4
    color: "transparent"
    border.color: PeloraTheme.border
    Accessible.role: Accessible.StaticText
    Accessible.name: chip.spoken
    Tip.text: chip.tip

    AccentIconLabelStyle {
        id: face

        anchors.fill: parent
        symbol: label.chip.symbol
        text: label.compact ? label.chip.shortText : label.chip.text
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
        symbolColor: PeloraTheme.secondary
    }
}
