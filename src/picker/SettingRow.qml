import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Picker

// A setting as a line of a panel: a checkbox, or its name and a menu of its values.
RowLayout {
    id: row

    required property settingChip chip

    PeloraCheckbox {
        Layout.fillWidth: true
        visible: row.chip.toggles
        text: row.chip.title
        checked: !row.chip.quiet
        onClicked: row.chip.choose("")
    }
    PeloraText {
        Layout.fillWidth: true
        visible: !row.chip.toggles
        text: row.chip.title
        elide: Text.ElideRight
    }
    PeloraText {
        visible: row.chip.fixed
        text: row.chip.shortText
        color: PeloraTheme.secondary
        Tip.text: row.chip.tip
    }
    DropdownButton {
        Layout.maximumWidth: 232
        visible: !row.chip.toggles && !row.chip.fixed
        text: row.chip.shortText
        tip: row.chip.tip
        Accessible.name: row.chip.title + ", " + text
        onOpening: choices = row.chip.menu()
    }
}
