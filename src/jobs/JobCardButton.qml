import QtQuick
import Pelora.Ui

// A symbol to click on a job's card.
SymbolButton {
    property bool tabbable: true

    focusPolicy: tabbable || activeFocus ? Qt.TabFocus : Qt.NoFocus
    // The first click may take the card away. The second is not meant for the one that comes to stand in its place.
    onDoubleClicked: {}
}
