import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio

// Finds further sounds for a join, which are added in the order in which they are clicked.
ColumnLayout {
    id: panel

    required property JoinSoundsViewModel view
    readonly property SoundPicker sounds: view.picker

    spacing: 12
    onVisibleChanged: {
        if (visible)
            search.forceActiveFocus(Qt.PopupFocusReason);
    }

    RowLayout {
        spacing: 10

        PeloraField {
            id: search

            Layout.fillWidth: true
            focus: true
            text: panel.sounds.search
            placeholderText: "Search by words, model or name"
            onTextEdited: panel.sounds.search = text
            Keys.onDownPressed: list.forceActiveFocus(Qt.TabFocusReason)
        }
        SegmentedPicker {
            title: "Where"
            choices: panel.sounds.wheres
            selection: panel.sounds.where
            onChosen: value => panel.sounds.where = value
        }
    }
    SegmentedPicker {
        title: "Kind"
        choices: panel.sounds.kinds
        selection: panel.sounds.kind
        onChosen: value => panel.sounds.kind = value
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
            text: panel.sounds.emptyNote
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            color: PeloraTheme.secondary
        }
    }
    FocusScope {
        id: list

        Layout.fillWidth: true
        Layout.preferredHeight: 330
        visible: !note.text
        activeFocusOnTab: true
        Accessible.role: Accessible.List
        Accessible.name: "Sounds"
        Keys.onPressed: event => event.accepted = panel.sounds.press(event.key, 1) || scroller.press(event.key)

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
                model: panel.sounds
                focusedRow: panel.sounds.focusedRow
                cell: Qt.size(width, 64 + gap)
                // The linter takes a component of our own list for one that can't see the ids around it.
                delegate: SoundPickerItem {
                    view: panel.view // qmllint disable unqualified
                    width: rows.width - 12 // qmllint disable unqualified
                    height: 64
                }
            }
        }
        WheelScroller {
            id: scroller

            view: flickable
        }
        Connections {
            target: panel.sounds
            function onFocusedRowChanged() {
                const place = rows.place(panel.sounds.focusedRow);
                scroller.show(place.top, place.bottom);
            }
        }
    }
}
