import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing
import Pelora.Actions

PanelPage {
    id: panel

    required property UpscaleViewModel view

    title: "Upscale"
    implicitWidth: 292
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
        ToolRows {
            Layout.fillWidth: true
            view: panel.view
        }

        RowLayout {
            Layout.preferredHeight: 26
            Layout.fillHeight: false
            spacing: 6

            Spinner { visible: panel.view.loading }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: panel.view.factorText
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
            SegmentedPicker {
                visible: !panel.view.factorText
                title: "Enlarge by"
                choices: panel.view.factors
                selection: panel.view.factor
                onChosen: value => panel.view.setFactor(value)
            }
        }
        PeloraText {
            text: panel.view.sizes
            font: PeloraTheme.tabular(PeloraTheme.callout)
            color: PeloraTheme.secondary
        }

        RowLayout {
            spacing: 8

            ColumnLayout {
                spacing: 2

                PeloraText {
                    Layout.fillWidth: true
                    text: panel.view.problem || "The original is kept."
                    font: PeloraTheme.subheadline
                    color: panel.view.problem ? PeloraTheme.warning : PeloraTheme.secondary
                    elide: Text.ElideRight
                    Tip.text: panel.view.problem
                }
                PayingWithLine {
                    Layout.fillWidth: true
                    view: panel.view.payingWith
                }
            }
            PeloraButton {
                text: "Upscale"
                prominent: true
                enabled: panel.view.ready
                onClicked: panel.view.upscale()
            }
        }
    }
}
