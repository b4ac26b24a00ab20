pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing
import Pelora.Picker
import Pelora.References
import Pelora.Actions

// Has a model edit, animate, vary or continue one item.
PanelPage {
    id: panel

    required property GenerateActionViewModel view
    readonly property GenerateModelViewModel model: view.model

    title: view.title
    implicitWidth: 312
    implicitHeight: column.implicitHeight

    component Remark: PeloraText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }

    ColumnLayout {
        id: column

        width: parent.width
        spacing: 10
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        PeloraText {
            text: panel.title
            font: PeloraTheme.headline
        }
        PeloraFieldStyle {
            Layout.fillWidth: true
            implicitHeight: 104
            border.width: prompt.activeFocus ? 1.5 : 1
            border.color: prompt.activeFocus ? PeloraTheme.rose : PeloraTheme.controlBorder

            ComposerTextEditor {
                id: prompt

                anchors.fill: parent
                anchors.margins: 7
                text: panel.view.text
                placeholderText: panel.view.placeholder
                spoken: panel.view.placeholder
                fontSize: 12
                returnSubmits: true
                onTextChanged: panel.view.text = text
                onSubmitted: panel.view.generate()
            }
        }
        RowLayout {
            visible: !panel.view.varies
            spacing: 8

            MagicChip {
                text: panel.view.improveTitle
                tip: panel.view.improveTip
                working: panel.view.improving
                enabled: panel.view.improvable
                font.pixelSize: 12
                onClicked: panel.view.improve()
            }
            PlainButton {
                visible: panel.view.undoable
                text: "Undo"
                tip: "Go back to the prompt as you wrote it"
                color: PeloraTheme.rose
                onClicked: {
                    if (visualFocus)
                        nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason);
                    panel.view.undoImprove();
                }
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: panel.view.hint
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }

        MarkedAreas {
            Layout.fillWidth: true
            visible: panel.view.marks
            view: panel.view
        }

        ColumnLayout {
            spacing: 4

            RowLayout {
                visible: panel.model.offered
                spacing: 8

                PeloraText {
                    Layout.fillWidth: true
                    text: "Model"
                }
                DropdownButton {
                    Layout.maximumWidth: 240
                    text: panel.model.title
                    Accessible.name: "Model, " + text
                    onOpening: choices = panel.model.menu()
                }
            }
            RowLayout {
                visible: panel.model.note
                spacing: 6

                Spinner {
                    visible: panel.model.reading
                    implicitWidth: 12
                    implicitHeight: 12
                }
                Remark {
                    text: panel.model.note
                    color: panel.model.offered ? PeloraTheme.secondary : PeloraTheme.warning
                    maximumLineCount: 2
                    elide: Text.ElideRight
                }
            }
        }
        ColumnLayout {
            visible: panel.view.varies && panel.model.offered
            spacing: 4

            SettingRow { chip: panel.model.difference }
            Remark { text: panel.model.differenceHint }
        }
        Repeater {
            model: panel.model.settings.length

            SettingRow {
                required property int index

                chip: panel.model.settings[index] ?? panel.model.difference // a row that is about to go still asks
            }
        }
        RowLayout {
            visible: panel.model.reframing
            spacing: 6

            Symbol {
                Layout.alignment: Qt.AlignTop
                Layout.topMargin: 1
                name: "aspectratio"
                size: 12
                color: PeloraTheme.warning
            }
            Remark {
                text: panel.model.reframing
                color: PeloraTheme.warning
            }
        }

        SelectableText {
            Layout.fillWidth: true
            visible: text
            text: panel.view.problem
            color: PeloraTheme.warning
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: PeloraTheme.border
        }
        PayingWithLine {
            Layout.fillWidth: true
            view: panel.view.price
        }
        RowLayout {
            spacing: 8

            PlainButton {
                opacity: panel.view.continues ? 0 : 1
                enabled: !panel.view.continues
                text: "More Options…"
                tip: "Continue in the composer with the same model and settings: add references, mark up areas, or change the ratio"
                color: PeloraTheme.rose
                onClicked: panel.view.openInComposer()
            }
            Item { Layout.fillWidth: true }
            Spinner { visible: panel.view.running }
            PeloraButton {
                text: panel.view.button
                prominent: true
                enabled: panel.view.ready
                onClicked: panel.view.generate()
            }
        }
    }
}
