import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A list to choose from, whose rows are each a `PickerRow`. The arrow keys lead from one to the next.
ListView {
    id: list

    required property string title // for assistive technology
    required property int chosen // the row to begin with
    property bool stepping: false // with the arrow keys

    function takeKeyboard(reason) {
        stepping = false;
        showChosen();
        forceActiveFocus(reason);
    }
    function showChosen() {
        currentIndex = chosen;
        positionViewAtBeginning();
        positionViewAtIndex(currentIndex, ListView.Contain);
    }

    spacing: 2
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    activeFocusOnTab: true
    highlightMoveDuration: 0
    Keys.onPressed: event => {
        stepping = true;
        event.accepted = false;
    }
    Accessible.role: Accessible.List
    Accessible.name: title
    T.ScrollBar.vertical: PeloraScrollBar { }
}
