import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Picker

// A row of a `PickerList`.
T.AbstractButton {
    id: button

    required property int index
    required property bool marked
    property bool available: true
    readonly property PickerList list: ListView.view as PickerList

    width: list ? list.width - 10 : 0
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    horizontalPadding: 6
    focusPolicy: Qt.NoFocus
    Accessible.role: Accessible.RadioButton
    Accessible.checked: marked
    Keys.onReturnPressed: button.clicked()
    Keys.onEnterPressed: button.clicked()
    onClicked: list.currentIndex = index

    background: Rectangle {
        radius: 4
        color: button.marked ? PeloraTheme.selection : Qt.alpha(PeloraTheme.text, hover.inside && button.available ? 0.05 : 0)

        FocusRing {
            anchors.margins: 0
            corner: 1
            visible: button.activeFocus && (button.list.stepping || Keyboard.tabbed)
        }
    }

    QuietHover { id: hover }
}
