pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Inspector

// What can be done with the item.
ColumnLayout {
    id: actions

    required property Inspector inspector
    readonly property ItemActionsViewModel view: inspector.actions

    Layout.fillWidth: true
    visible: view.offered
    spacing: 6

    TwoColumns {
        enabled: !actions.view.saving

        Repeater {
            model: actions.view.tools

            InspectorAction {
                id: tool

                required property actionButton row
                readonly property bool panelOpen: actions.view.panels.action === row.action

                enabled: row.enabled
                symbol: row.symbol
                text: row.title
                tip: row.tip
                opensMenu: row.opensMenu
                onClicked: menu.openUnder(tool, actions.view.press(row))
                onPanelOpenChanged: {
                    if (panelOpen)
                        panel.openBeside(tool);
                }
            }
        }
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: actions.view.note
        wrapMode: Text.Wrap
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }
    Repeater {
        model: actions.view.links

        PlainButton {
            id: link

            required property actionButton row

            Layout.topMargin: 2
            Layout.maximumWidth: actions.width
            symbol: row.symbol
            text: row.title
            tip: row.tip
            color: PeloraTheme.rose
            onClicked: menu.openUnder(link, actions.view.press(row))
        }
    }

    ChoiceMenu { id: menu }
    ActionPopover {
        id: panel

        panels: actions.view.panels
    }
}
