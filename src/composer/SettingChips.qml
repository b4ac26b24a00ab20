pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Picker
import Pelora.Composer

// What the next request makes: its length, shape, count and seed, and whatever else the chosen models have in common.
Row {
    id: row

    required property Composer composer
    required property bool compact
    readonly property SettingsViewModel view: composer.settings

    spacing: 8

    SettingButton {
        id: length

        visible: row.view.hasLength
        chip: row.view.length
        compact: row.compact
        outlined: true
        onClicked: list.press(length)

        LengthsPanel {
            view: row.composer.lengths
            visible: view.open && row.visible
        }
    }
    Rectangle {
        y: 6
        width: 1
        height: 16
        visible: row.view.hasLength
        color: PeloraTheme.border
    }
    SettingLabel {
        visible: chip.fixed
        chip: row.view.shape
        compact: row.compact
    }
    SettingButton {
        id: shape

        visible: !chip.fixed
        chip: row.view.shape
        compact: row.compact
        onClicked: list.press(shape)
    }
    Repeater {
        model: row.view.others.length

        SettingButton {
            id: other

            required property int index

            chip: row.view.others[index] ?? row.view.shape // a button that is about to go still asks
            compact: row.compact
            onClicked: list.press(other)
        }
    }
    SettingButton {
        chip: row.view.seed
        compact: row.compact
        onClicked: seed.visible ? seed.close() : seed.open()

        SeedPanel {
            id: seed

            view: row.view
        }
    }
    ClearButton {
        visible: row.view.clearable
        compact: row.compact
        tip: "Clear the prompt and references and put the model and settings back to how the composer starts"
        onClicked: row.view.clear()
    }

    SettingList { id: list }
}
