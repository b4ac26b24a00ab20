import QtQuick
import Pelora.Ui

// A button that opens a menu of choices under itself:  onOpening: choices = model.sortChoices()
PeloraButton {
    id: button

    property var choices: [] // Choice

    signal opening

    onClicked: {
        if (menu.visible)
            return menu.close();
        opening();
        menu.openUnder(button, choices);
    }

    ChoiceMenu { id: menu }
}
