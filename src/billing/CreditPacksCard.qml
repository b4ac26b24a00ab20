pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// The packs of credits on offer. A click chooses one, and the button buys it.
SettingsCard {
    id: card

    required property AccountViewModel view

    title: "Add Credits"

    SettingsText {
        visible: !packs.count
        text: "Credit purchases are not available yet."
    }
    Grid {
        id: grid

        // As many as fit beside each other, the same number in each row.
        readonly property int lines: Math.max(1, Math.ceil(packs.count / 5))

        width: parent.width
        visible: packs.count
        columns: Math.max(1, Math.ceil(packs.count / lines))
        spacing: 8

        Repeater {
            id: packs

            model: card.view.packs

            OptionButton {
                id: pack

                required property var row // PackCard

                width: (grid.width - (grid.columns - 1) * grid.spacing) / grid.columns
                implicitHeight: implicitContentHeight + 20
                padding: 10
                checked: row.chosen
                Accessible.name: row.credits + " credits, " + row.price
                onClicked: card.view.choose(row.id)

                contentItem: Column {
                    spacing: 3

                    PeloraText {
                        width: parent.width
                        text: pack.row.credits
                        fontSizeMode: Text.HorizontalFit
                        minimumPixelSize: 11
                        font: PeloraTheme.tabular(Qt.font({ pixelSize: 18, weight: Font.DemiBold }))
                    }
                    PeloraText {
                        text: "credits"
                        color: PeloraTheme.secondary
                    }
                    PeloraText {
                        width: parent.width
                        topPadding: 3
                        text: pack.row.price
                        fontSizeMode: Text.HorizontalFit
                        minimumPixelSize: 9
                        font.weight: Font.Medium
                    }
                    PeloraText {
                        text: pack.row.extra || " "
                        font: PeloraTheme.subheadline
                        color: PeloraTheme.leafText
                    }
                }
                background: Rectangle {
                    radius: 4
                    color: pack.checked ? PeloraTheme.selection : hover.inside ? PeloraTheme.controlHover : PeloraTheme.control
                    border.width: pack.checked ? 1.5 : 1
                    border.color: pack.checked ? PeloraTheme.rose : PeloraTheme.controlBorder

                    FocusRing { visible: pack.activeFocus }
                }

                QuietHover { id: hover }
            }
        }
    }
    Row {
        width: parent.width
        visible: packs.count
        spacing: 12

        SettingsText {
            width: parent.width - buy.width - parent.spacing
            text: card.view.packsNote
        }
        PeloraButton {
            id: buy

            anchors.verticalCenter: parent.verticalCenter
            text: "Buy Credits"
            prominent: true
            tint: PeloraTheme.leaf
            enabled: !card.view.busy
            onClicked: card.view.buy()
        }
    }
}
