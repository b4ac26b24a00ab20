import QtQuick
import Pelora.Ui
import Pelora.Picker

// A row of a `PickerList`. A screen reader takes one of Qt's buttons always for the same kind, so this is none: as long as models
// are compared, several can be marked.
Item {
    id: line

    required property int index
    required property bool marked
    property bool several: false
    property bool available: true
    readonly property PickerList list: ListView.view as PickerList

    signal clicked

    function press(event) {
        if (!event.isAutoRepeat)
            clicked();
    }

    width: list ? list.width - 10 : 0
    Accessible.role: several ? Accessible.CheckBox : Accessible.RadioButton
    Accessible.focusable: true
    Accessible.checkable: true
    Accessible.checked: marked
    Accessible.onPressAction: clicked()
    Accessible.onToggleAction: clicked()
    Keys.onSpacePressed: event => press(event)
    Keys.onReturnPressed: event => press(event)
    Keys.onEnterPressed: event => press(event)
    onClicked: list.currentIndex = index

    Rectangle {
        anchors.fill: parent
        radius: 4
        color: line.marked ? PeloraTheme.selection : Qt.alpha(PeloraTheme.text, hover.inside && line.available ? 0.05 : 0)

        FocusRing {
            anchors.margins: 0
            corner: 1
            visible: line.activeFocus && (line.list.stepping || Keyboard.tabbed)
        }
    }
    MouseArea {
        anchors.fill: parent
        onClicked: line.clicked()
    }
    QuietHover { id: hover }
}
