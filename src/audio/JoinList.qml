import QtQuick
import Pelora.Ui
import Pelora.Audio

// The items of a join in their order, in which the user moves them and leaves some out.
Item {
    id: list

    required property JoinSheet view
    required property real mostHeight
    property bool playable: false

    signal listened(var id)

    implicitHeight: Math.min(rows.height, mostHeight)
    Accessible.role: Accessible.List
    Accessible.name: list.view.summary

    UprightFlickable {
        id: flickable

        anchors.fill: parent
        contentHeight: rows.height
        pixelAligned: true

        TileGrid {
            id: rows

            readonly property real gap: 6

            width: parent.width
            height: Math.max(implicitHeight - gap, 0)
            view: flickable
            model: list.view.items
            cell: Qt.size(width, 60 + gap)
            // The linter takes a component of our own list for one that can't see the ids around it.
            delegate: JoinItem {
                view: list.view // qmllint disable unqualified
                width: rows.width - (flickable.contentHeight > flickable.height ? 12 : 0) // qmllint disable unqualified
                height: 60
                playable: list.playable // qmllint disable unqualified
                onListened: list.listened(row.id) // qmllint disable unqualified
            }
        }
    }
    WheelScroller { view: flickable }
}
