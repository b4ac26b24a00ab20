pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing
import Pelora.Actions

PanelPage {
    id: panel

    required property ShotSetViewModel view

    title: "Shot Set"
    implicitWidth: 272
    implicitHeight: column.implicitHeight

    ColumnLayout {
        id: column

        width: parent.width
        spacing: 10
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        PeloraText {
            text: panel.title
            font: PeloraTheme.headline
        }
        PeloraText {
            Layout.fillWidth: true
            text: "Re-shoots this image from several camera angles, keeping the subject consistent. The results open side by side in a contact sheet."
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
        Grid {
            id: grid

            Layout.fillWidth: true
            columns: 2
            spacing: 6

            Repeater {
                model: panel.view.angles

                PeloraCheckbox {
                    required property angleBox row

                    width: (grid.width - grid.spacing) / 2
                    text: row.title
                    tip: row.tip
                    checked: row.ticked
                    onClicked: panel.view.toggle(row.title)
                }
            }
        }

        RowLayout {
            visible: panel.view.model
            spacing: 8

            PeloraText { text: "Model" }
            DropdownButton {
                Layout.fillWidth: true
                text: panel.view.model
                Accessible.name: "Model, " + text
                onOpening: choices = panel.view.models()
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: panel.view.note
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: panel.view.model ? PeloraTheme.secondary : PeloraTheme.warning
        }

        SelectableText {
            Layout.fillWidth: true
            visible: text
            text: panel.view.error
            color: PeloraTheme.warning
        }
        RowLayout {
            spacing: 6

            ColumnLayout {
                spacing: 2

                PeloraText {
                    Layout.fillWidth: true
                    text: panel.view.summary
                    font: PeloraTheme.tabular(PeloraTheme.callout)
                    color: PeloraTheme.secondary
                }
                PayingWithLine {
                    visible: panel.view.enough
                    view: panel.view.price
                }
            }
            PeloraButton {
                text: "Generate Shots"
                prominent: true
                enabled: panel.view.ready
                onClicked: panel.view.generate()
            }
        }
    }
}
