pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Picker
import Pelora.Composer

// Where several video models get their lengths.
Popover {
    id: panel

    required property LengthsViewModel view

    title: "Video Length"
    implicitWidth: 300
    padding: 14
    onClosed: view.open = false

    ColumnLayout {
        spacing: 10

        PeloraText {
            text: panel.title
            font: PeloraTheme.headline
        }
        PeloraText {
            Layout.fillWidth: true
            visible: !panel.view.common
            text: "These models have no length in common, so each makes its own."
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
        Repeater {
            model: panel.view.menus.length

            ColumnLayout {
                id: menu

                required property int index

                spacing: 10

                Rectangle {
                    Layout.fillWidth: true
                    implicitHeight: 1
                    visible: menu.index === (panel.view.common ? 1 : 0)
                    color: PeloraTheme.border
                }
                SettingRow {
                    chip: panel.view.menus[menu.index] ?? panel.view.menus[0] // a row that is about to go still asks
                }
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: "A longer video costs more. The estimate beside Generate follows these choices."
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
        PeloraButton {
            Layout.alignment: Qt.AlignRight
            text: "Done"
            prominent: true
            shortcut: "Return"
            onClicked: panel.close()
        }
    }
}
