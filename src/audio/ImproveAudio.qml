import QtQuick
import Pelora.Ui
import Pelora.Audio

// Has AI improve the texts of a sound, and takes that back.
Row {
    id: buttons

    required property ImproveAudioViewModel view
    required property bool improvable // there is a text
    property string title: "Improve"
    property string workingTitle
    property string spoken: "Improve with AI"
    property string tip

    spacing: 8

    MagicChip {
        text: working ? buttons.workingTitle : buttons.title
        tip: buttons.tip
        working: buttons.view.busy
        enabled: buttons.improvable && !working
        Accessible.name: buttons.spoken
        onClicked: buttons.view.improve()
    }
    PeloraButton {
        implicitHeight: 28
        font.pixelSize: 11
        visible: buttons.view.undoable
        symbol: "arrow.uturn.backward"
        text: "Undo"
        tip: "Go back to what you wrote"
        onClicked: {
            if (visualFocus)
                nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason);
            buttons.view.undo();
        }
    }
}
