import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Gallery
import Pelora.Audio

ToolSheetView {
    id: sheet

    required property JoinSoundsViewModel view

    tool: view
    title: view.title
    message: view.message
    cancelText: view.cancelText
    implicitWidth: 580
    spacing: view.picking ? 12 : 14
    leadingButtons: PeloraText {
        anchors.verticalCenter: parent?.verticalCenter
        text: sheet.view.status
        color: PeloraTheme.secondary
    }
    buttons: [
        PeloraButton {
            visible: sheet.view.picking
            text: sheet.view.addText
            prominent: true
            shortcut: "Return"
            enabled: sheet.view.canAdd
            onClicked: sheet.view.add()
        },
        PeloraButton {
            visible: !sheet.view.picking
            text: "Join Sounds"
            prominent: true
            shortcut: "Return"
            enabled: sheet.view.possible
            onClicked: sheet.view.join()
        }
    ]

    Item {
        implicitHeight: sheet.view.picking ? picker.implicitHeight : list.implicitHeight

        ItemPickerView {
            id: picker

            width: parent.width
            visible: sheet.view.picking
            picker: sheet.view.picker

            SegmentedPicker {
                title: "Kind"
                choices: sheet.view.picker.kinds
                selection: sheet.view.picker.kind
                onChosen: value => sheet.view.picker.kind = value
            }
        }
        ColumnLayout {
            id: list

            width: parent.width
            visible: !sheet.view.picking
            spacing: 14

            JoinList {
                Layout.fillWidth: true
                view: sheet.view
                mostHeight: 300
                playable: true
                onListened: id => sheet.view.toggle(id)
            }
            RowLayout {
                spacing: 8

                PeloraButton {
                    symbol: "plus"
                    text: "Add Sounds…"
                    tip: "Choose more sounds to join, played after these"
                    onClicked: sheet.view.choose()
                }
                Item { Layout.fillWidth: true }
                PeloraText { text: "Between sounds" }
                DropdownButton {
                    text: sheet.view.gap
                    Accessible.name: "Between sounds, " + text
                    onOpening: choices = sheet.view.gaps()
                }
            }
            PeloraCheckbox {
                text: "Smooth the joins"
                tip: "Fade each sound's ends over a hundredth of a second, too short to hear, so the joins do not click."
                checked: sheet.view.smooth
                onToggled: sheet.view.smooth = checked
            }
        }
    }
}
