pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// The stars of an item. While all five are shown, a click on one gives as many.
Rectangle {
    id: strip

    property int rating: 0
    property bool whole: false // also the stars that it doesn't have
    readonly property int shown: !visible ? 0 : whole ? 5 : rating
    property int made: 0 // those that aren't shown any more stay: a tile that is used again would make new ones each time
    readonly property color filled: "#FFD166"

    signal rated(int stars)

    width: stars.width + (whole ? 9 : 12)
    height: whole ? 22 : 17
    visible: whole || rating > 0
    radius: 4
    color: Qt.rgba(0, 0, 0, 0.65)
    onShownChanged: made = Math.max(made, shown)
    Accessible.role: Accessible.Grouping
    Accessible.name: whole ? `Rating, ${rating} of 5` : `${rating} stars`

    Row {
        id: stars

        anchors.centerIn: parent
        spacing: strip.whole ? 0 : 1.5 // a click between two stars would be one on the tile

        Repeater {
            model: strip.made

            T.AbstractButton {
                id: star

                required property int index
                readonly property bool full: index < strip.rating

                implicitWidth: strip.whole ? 18 : 9
                implicitHeight: strip.whole ? strip.height : 9
                visible: index < strip.shown
                enabled: strip.whole
                focusPolicy: Qt.NoFocus
                hoverEnabled: false // as the heart of the tile
                Accessible.name: index + 1 === strip.rating ? "Clear the rating" : `Rate ${index + 1} star${index ? "s" : ""}`
                Tip.text: Accessible.name
                onClicked: strip.rated(index + 1)
                onDoubleClicked: {} // as the heart's

                contentItem: Symbol {
                    name: star.full ? "star.fill" : "star"
                    size: strip.whole ? 11 : 9
                    color: star.full ? strip.filled : Qt.rgba(1, 1, 1, 0.85)
                }
            }
        }
    }
}
