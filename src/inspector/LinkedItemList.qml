pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Inspector

// Items that have to do with the inspected one. Many of them scroll on their own.
ListView {
    id: list

    required property Inspector inspector
    readonly property real rowHeight: 40

    Layout.fillWidth: true
    implicitHeight: Math.min(count, 10.5) * rowHeight
    visible: count > 0
    interactive: contentHeight > height
    clip: interactive
    reuseItems: true
    boundsBehavior: Flickable.StopAtBounds
    delegate: Item {
        id: place

        required property var row // LinkedItem

        width: list.width
        height: list.rowHeight

        LinkedItemRow {
            width: parent.width - (list.interactive ? 12 : 0)
            anchors.verticalCenter: parent.verticalCenter
            inspector: list.inspector
            row: place.row
        }
    }
    T.ScrollBar.vertical: PeloraScrollBar { }

    TabScroller { view: list }
}
