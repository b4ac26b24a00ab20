pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// What can be made from the item.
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
                required property itemLink row

                enabled: row.enabled
                symbol: row.symbol
                text: row.title
                tip: row.tip
                onClicked: actions.view.follow(row.title)
            }
        }
        InspectorAction {
            id: frame

            visible: actions.view.clip
            symbol: "photo"
            text: "Save Frame"
            tip: "Save the first or last frame as an image in your library. Free; nothing is sent."
            opensMenu: true
            onClicked: menu.openUnder(frame, actions.view.frames())
        }
        InspectorAction {
            symbol: "point.3.connected.trianglepath.dotted"
            text: "Lineage"
            tip: actions.view.lineageTip
            onClicked: actions.inspector.showLineage()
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

            required property itemLink row

            Layout.topMargin: 2
            Layout.maximumWidth: actions.width
            symbol: row.symbol
            text: row.title
            tip: row.tip
            color: PeloraTheme.rose
            onClicked: {
                const choices = actions.view.follow(row.title);
                if (choices.length)
                    menu.openUnder(link, choices);
            }
        }
    }

    ChoiceMenu { id: menu }
}
