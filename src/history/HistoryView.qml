import QtQuick
import Pelora.Ui
import Pelora.History

// Every generation, newest first, or what it says without any.
FocusScope {
    id: history

    required property HistoryViewModel view

    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: `History, ${rows.count} in all`
    Keys.onPressed: event => event.accepted = scroller.press(event.key)
    Keys.onUpPressed: scroller.show(flickable.contentY - 60, 0)
    Keys.onDownPressed: scroller.show(flickable.contentY, flickable.contentY + height + 60)

    MouseArea {
        anchors.fill: parent
        onPressed: history.forceActiveFocus(Qt.MouseFocusReason)
    }
    UprightFlickable {
        id: flickable

        anchors.fill: parent
        contentHeight: rows.height
        visible: !history.view.emptyTitle
        pixelAligned: true

        TileGrid {
            id: rows

            width: parent.width
            height: implicitHeight
            view: flickable
            model: history.view.jobs
            cell: Qt.size(width, 214)
            ownHeights: true
            // The linter takes a component of our own list for one that can't see the ids around it.
            delegate: HistoryRow {
                view: history.view // qmllint disable unqualified
                width: rows.width // qmllint disable unqualified
                height: implicitHeight
                onMenuAsked: menu.openAtPointer(view.menu(entry.id)) // qmllint disable unqualified
            }
        }
    }
    WheelScroller {
        id: scroller

        view: flickable
    }
    Connections {
        target: history.view
        function onBeganAnew() {
            scroller.show(0, 0);
        }
    }
    ChoiceMenu { id: menu }
    KeyboardFrame { }
    QuietEmptyState {
        anchors.centerIn: parent
        visible: title
        title: history.view.emptyTitle
        message: history.view.emptyMessage
        rose: !history.view.searching
    }
}
