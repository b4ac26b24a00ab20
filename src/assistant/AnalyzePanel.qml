pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Assistant

PanelPage {
    id: panel

    required property AnalyzeViewModel view

    title: "Analyze & Fix"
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

        PeloraText {
            Layout.fillWidth: true
            visible: !panel.view.reviewed
            text: panel.view.introduction
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
        PeloraText {
            Layout.fillWidth: true
            visible: !panel.view.reviewed
            text: panel.view.disclosure
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }

        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: panel.view.verdict
            wrapMode: Text.Wrap
        }
        RowLayout {
            visible: panel.view.reviewed && panel.view.issues.length === 0
            spacing: 6

            Symbol {
                name: "checkmark.circle"
                size: 12
                color: PeloraTheme.leafText
            }
            PeloraText {
                text: "No problems found"
                color: PeloraTheme.leafText
            }
        }
        ColumnLayout {
            visible: panel.view.issues.length > 0
            spacing: 4

            Repeater {
                model: panel.view.issues

                RowLayout {
                    id: issue

                    required property string modelData

                    spacing: 6

                    Symbol {
                        Layout.alignment: Qt.AlignTop
                        Layout.topMargin: 2
                        name: "exclamationmark.circle"
                        size: 12
                        color: PeloraTheme.warning
                    }
                    PeloraText {
                        Layout.fillWidth: true
                        text: issue.modelData
                        wrapMode: Text.Wrap
                    }
                }
            }
        }
        ProposalCard {
            Layout.fillWidth: true
            title: "Fix this image"
            proposal: panel.view.editInstruction
            action: "Edit with This"
            onChosen: panel.view.fix()
        }
        ProposalCard {
            Layout.fillWidth: true
            title: "Or generate again"
            proposal: panel.view.improvedPrompt
            action: "Use This Prompt"
            onChosen: panel.view.regenerate()
        }

        SelectableText {
            Layout.fillWidth: true
            visible: text
            text: panel.view.error
            color: PeloraTheme.warning
        }
        RowLayout {
            spacing: 6

            Spinner { visible: panel.view.running }
            PeloraText {
                Layout.fillWidth: true
                text: panel.view.status
                wrapMode: Text.Wrap
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
            PeloraButton {
                text: panel.view.reviewed ? "Analyze Again" : "Analyze"
                tip: panel.view.reviewed ? panel.view.againTip : ""
                prominent: !panel.view.reviewed
                enabled: !panel.view.running
                onClicked: panel.view.analyze()
            }
        }
    }
}
