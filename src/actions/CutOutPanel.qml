import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing
import Pelora.Actions

PanelPage {
    id: panel

    required property CutOutViewModel view

    title: "Cut Out"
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
        PeloraField {
            id: field

            Layout.fillWidth: true
            text: panel.view.keep
            placeholderText: "What to keep, e.g. the woman in red"
            Accessible.name: "What to keep"
            onTextEdited: panel.view.keep = text
            onAccepted: panel.view.runCutOut()

            Connections {
                target: panel.view
                function onTextAsked() {
                    field.forceActiveFocus();
                }
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: panel.view.hint
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
        ToolRows {
            Layout.fillWidth: true
            view: panel.view
        }

        RowLayout {
            spacing: 8

            ColumnLayout {
                spacing: 2

                PeloraText {
                    text: "The original is kept."
                    font: PeloraTheme.subheadline
                    color: PeloraTheme.secondary
                }
                PayingWithLine {
                    Layout.fillWidth: true
                    view: panel.view.payingWith
                }
            }
            PeloraButton {
                text: "Cut Out"
                tip: panel.view.tip
                prominent: true
                enabled: panel.view.ready
                onClicked: panel.view.runCutOut()
            }
        }
    }
}
