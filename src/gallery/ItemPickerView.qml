import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery

// Finds items of the library, which are numbered in the order in which they are clicked.
SheetPage {
    id: panel

    required property ItemPicker picker
    default property alias filters: filters.data // besides the search and the place

    spacing: 12
    first: search

    // A layout misses it when the choices get other words while the sheet is closed.
    Item {
        Layout.fillWidth: true
        implicitHeight: where.implicitHeight

        PeloraField {
            id: search

            anchors.verticalCenter: parent.verticalCenter
            anchors.left: parent.left
            anchors.right: where.left
            anchors.rightMargin: 10
            text: panel.picker.search
            placeholderText: "Search by words, model or name"
            onTextEdited: panel.picker.search = text
            Keys.onDownPressed: list.forceActiveFocus(Qt.TabFocusReason)
        }
        SegmentedPicker {
            id: where

            anchors.right: parent.right
            title: "Where"
            choices: panel.picker.wheres
            selection: panel.picker.where
            onChosen: value => panel.picker.where = value
        }
    }
    Row {
        id: filters

        visible: children.length
    }
    Rectangle {
        Layout.fillWidth: true
        Layout.preferredHeight: list.Layout.preferredHeight // the sheet stays as it is while somebody types
        visible: note.text
        radius: 4
        color: PeloraTheme.sidebar

        PeloraText {
            id: note

            anchors.fill: parent
            padding: 14
            text: panel.picker.emptyNote
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            color: PeloraTheme.secondary
        }
    }
    ItemGrid {
        id: list

        Layout.fillWidth: true
        Layout.preferredHeight: 340
        visible: !note.text
        items: panel.picker
        narrowest: width // one below the other
        tileHeight: 64
        rowGap: 6
        title: panel.picker.things
        // The linter takes a component of our own list for one that can't see the ids around it.
        delegate: ItemPickerRow {
            width: list.tileWidth // qmllint disable unqualified
            height: list.tileHeight // qmllint disable unqualified
            picker: panel.picker // qmllint disable unqualified
        }
    }
}
