import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.Sequences

// One clip of a sequence.
Rectangle {
    id: card

    required property clipCardRow row
    property bool dragged: false
    property int landing: 0 // what is dragged would land before (-1) or after this card

    signal pressed
    signal selected
    signal trimmingAsked
    signal menuAsked
    signal draggedTo(point place) // in the window
    signal dropped
    signal dragLost

    component Detail: PeloraText {
        font.pixelSize: 10
        color: PeloraTheme.secondary
    }

    implicitWidth: row.width + 8
    implicitHeight: content.height + 8
    radius: 4
    color: row.selected ? PeloraTheme.selection : PeloraTheme.elevated
    border.color: row.selected ? PeloraTheme.rose : PeloraTheme.border
    opacity: dragged ? 0.4 : 1
    Tip.text: (row.missing ? "The file of this clip is missing.\n" : "") + row.description
    Accessible.role: Accessible.ListItem
    Accessible.name: "Clip " + row.place + ", " + row.length + (row.trimmed ? ", plays part of the clip" : "")
                     + (row.missing ? ", file missing" : "")
    Accessible.description: row.description
    Accessible.selected: row.selected
    Accessible.onPressAction: selected()

    Column {
        id: content

        x: 4
        y: 4
        spacing: 3

        AssetThumbnail {
            width: card.row.width
            height: 54
            url: card.row.thumbnail
            type: "video"
            topRadius: 3
            bottomRadius: 3

            Rectangle {
                anchors.fill: parent
                visible: card.row.missing
                radius: 3
                color: PeloraTheme.window
                opacity: 0.7
            }
            Symbol {
                anchors.centerIn: parent
                visible: card.row.missing
                name: "exclamationmark.triangle.fill"
                size: 18
                color: PeloraTheme.warning
            }
        }
        Row {
            spacing: 4

            Detail {
                text: card.row.place
                font.weight: Font.DemiBold
            }
            Detail {
                text: card.row.length
                font.family: PeloraTheme.figures
            }
            Symbol {
                anchors.verticalCenter: parent.verticalCenter
                visible: card.row.trimmed
                name: "scissors"
                size: 10
                color: PeloraTheme.secondary
                Tip.text: "Plays part of the clip"
            }
        }
    }
    DragSurface {
        anchors.fill: parent
        follows: true
        onPressed: card.pressed()
        onClicked: card.selected()
        onDoubleClicked: card.trimmingAsked()
        onMenuAsked: card.menuAsked()
        onDraggedTo: place => card.draggedTo(place)
        onDropped: card.dropped()
        onDragLost: card.dragLost()
    }
    Rectangle {
        x: card.landing < 0 ? -4 : parent.width + 2
        width: 2
        height: parent.height
        visible: card.landing
        radius: 1
        color: PeloraTheme.rose
    }
}
