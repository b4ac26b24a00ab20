import QtQuick
import Pelora.Ui
import Pelora.Comparison

// A prompt as far as there is room for it. Its tip has all of it, and a right click copies it.
PeloraText {
    id: prompt

    required property ContactSheetWorkspaceViewModel view
    property bool copyable: true

    wrapMode: Text.Wrap
    elide: Text.ElideRight
    color: PeloraTheme.secondary
    Tip.text: text

    MouseArea {
        anchors.fill: parent
        enabled: prompt.copyable
        acceptedButtons: Qt.RightButton
        onClicked: menu.openAtPointer(prompt.view.promptMenu(prompt.text))
    }
    ChoiceMenu { id: menu }
}
