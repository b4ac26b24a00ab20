import QtQuick
import Pelora.Ui
import Pelora.Picker

// The values of a setting, which `SettingButton`s side by side share:  onClicked: list.press(button)
ChoiceList {
    id: list

    property SettingButton button // that was pressed

    function press(pressed) {
        if (!pressed.chip.choices.length)
            return pressed.chip.choose("");
        if (opened)
            return close();
        button = pressed;
        parent = pressed;
        open();
    }

    title: button?.chip.title ?? ""
    choices: button?.chip.choices ?? []
    selection: button?.chip.value ?? ""
    onChosen: value => button.chip.choose(value)
    onClosed: button = null
}
