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
    // The card that the keyboard operates, if it stands here. The line finds it, since its cards outlive it for a moment: they
    // would ask a line that has gone.
    readonly property Item current: {
        const place = visible ? items.findIndex(item => item.id === view.focused) : -1;
        return place < cards.count ? cards.itemAt(place) : null;
    }

    signal pressed
    signal entered(Item card)

    spacing: 8
    topPadding: heading && index ? 8 : 0
    onCurrentChanged: {
        if (current)
            entered(current);
    }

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
            id: cards

            model: line.columns

            SavedReferenceCard {
                id: card

                required property int index

                width: line.cardWidth
                visible: index < line.items.length
                view: line.view
                item: line.items[Math.min(index, line.items.length - 1)]
                ringed: line.ringed && card === line.current
                onPressed: line.pressed()
            }
        }
    }
}
