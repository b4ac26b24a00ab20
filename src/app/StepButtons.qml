import QtQuick
import Pelora.Ui
import Pelora.App

// Where the item shown full size stands among the others, and the way to them.
Row {
    id: buttons

    required property CentralViewModel view

    component Step: PeloraButton {
        onDoubleClicked: clicked() // quick clicks lead as many items on
    }

    visible: view.position
    spacing: 12

    PeloraText {
        anchors.verticalCenter: parent.verticalCenter
        text: buttons.view.position
        font.family: PeloraTheme.figures
        color: PeloraTheme.secondary
    }
    Step {
        symbol: "chevron.left"
        tip: "Previous image · ←"
        enabled: !buttons.view.first
        onClicked: buttons.view.step(-1)
    }
    Step {
        symbol: "chevron.right"
        tip: "Next image · →"
        enabled: !buttons.view.last
        onClicked: buttons.view.step(1)
    }
}
