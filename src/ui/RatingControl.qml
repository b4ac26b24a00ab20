pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui

// Five stars, of which as many are filled as an item has. A click on one asks for so many.
Row {
    id: control

    required property int rating // 0 without one
    property bool tabbable: true // whether the Tab key reaches the stars

    signal rated(int stars)

    spacing: 5
    Accessible.role: Accessible.Grouping
    Accessible.name: `Rating, ${rating} of 5`

    Repeater {
        model: 5

        SymbolButton {
            required property int index
            readonly property bool full: index < control.rating

            side: 11
            reach: 2.5
            symbol: full ? "star.fill" : "star"
            size: 11
            symbolColor: full ? PeloraTheme.star : PeloraTheme.secondary
            tip: `Rate ${index + 1} stars`
            lit: false
            focusPolicy: control.tabbable || activeFocus ? Qt.TabFocus : Qt.NoFocus
            onClicked: control.rated(index + 1)
        }
    }
}
