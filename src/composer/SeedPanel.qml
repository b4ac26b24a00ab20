import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// Where the seed is typed.
Popover {
    id: panel

    required property SettingsViewModel view

    title: "Seed"
    implicitWidth: 260
    padding: 14
    onOpened: field.forceActiveFocus()

    ColumnLayout {
        spacing: 8

        PeloraText {
            text: panel.title
            font: PeloraTheme.headline
        }
        PeloraField {
            id: field

            Layout.fillWidth: true
            placeholderText: "Any whole number"
            text: panel.view.seedText
            onTextEdited: panel.view.seedText = text
        }
        PeloraText {
            Layout.fillWidth: true
            text: "The same seed, prompt and settings give the same result on models that support it. Leave empty for a new result each time."
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
        RowLayout {
            PeloraButton {
                text: "Clear"
                enabled: panel.view.seedText
                onClicked: panel.view.seedText = ""
            }
            Item { Layout.fillWidth: true }
            PeloraButton {
                text: "Done"
                prominent: true
                shortcut: "Return"
                onClicked: panel.close()
            }
        }
    }
}
