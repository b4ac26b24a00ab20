pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.References

// Saved references side by side in a browser, the first of a kind under its heading.
Column {
    id: line

    required property SavedReferenceBrowserViewModel view
    required property int index
    required property string heading
    required property int count
    required property var items
    property int columns
    property real cardWidth
    property bool ringed: false // the current card shows that it has the keyboard

    signal pressed
    signal entered(Item card) // the keyboard operates this card now

    spacing: 8
    topPadding: heading && index ? 8 : 0

    Row {
        visible: line.heading
        spacing: 6

        PeloraText {
            text: line.heading
            font.pixelSize: 11
            font.weight: Font.DemiBold
            Accessible.role: Accessible.Heading
        }
        PeloraText {
            text: line.count
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }
    Row {
        spacing: 10

        Repeater {
            model: line.columns

            SavedReferenceCard {
                id: card

                required property int index
                readonly property bool current: visible && item.id === line.view.focused

                width: line.cardWidth
                visible: index < line.items.length
                view: line.view
                item: line.items[Math.min(index, line.items.length - 1)]
                ringed: current && line.ringed
                onPressed: line.pressed()
                onCurrentChanged: {
                    if (current)
                        line.entered(card);
                }
            }
        }
    }
}
