import QtQuick
import Pelora.Ui

// A button that shows the current value of a setting and opens the list of its values.
PeloraButton {
    id: chip

    required property string title
    required property var choices // ChipChoice
    required property string selection

    signal chosen(string value)

    onClicked: list.visible ? list.close() : list.open()

    ChoiceList {
        id: list

        title: chip.title
        choices: chip.choices
        selection: chip.selection
        onChosen: value => chip.chosen(value)
    }
}
