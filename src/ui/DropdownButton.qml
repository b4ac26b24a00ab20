import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A button that opens a menu of choices under itself:  onOpening: choices = model.sortChoices()
PeloraButton {
    id: button

    property var choices: [] // Choice
    property bool arrow: !symbol // a symbol mostly stands for a menu already

    signal opening

    onClicked: {
        if (menu.visible)
            return menu.close();
        opening();
        menu.openUnder(button, choices);
    }

    contentItem: RowLayout {
        spacing: 0

        AccentIconLabelStyle {
            Layout.fillWidth: true
            Layout.maximumWidth: implicitWidth
            symbol: button.symbol
            text: button.text
            font: button.font
        }
        Item { Layout.fillWidth: true }
        Symbol {
            visible: button.arrow
            Layout.leftMargin: 5
            name: "chevron.down"
            size: 9
            color: PeloraTheme.secondary
        }
    }

    ChoiceMenu { id: menu }
}
