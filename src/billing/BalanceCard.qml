pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// How many credits there are, where they come from, and what is held.
SettingsCard {
    id: card

    required property AccountViewModel view
    readonly property bool seen: Sight.seen

    title: "Pelora Credits"
    onSeenChanged: view.arriving.watched = seen

    RowLayout {
        width: parent.width
        spacing: 8

        Symbol {
            name: "c.circle.fill"
            size: 20
            color: PeloraTheme.rose
        }
        RollingCredits {
            id: balance

            view: card.view.arriving
            font: PeloraTheme.tabular(Qt.font({ pixelSize: 30, weight: Font.DemiBold }))
        }
        PeloraText {
            Layout.alignment: Qt.AlignBaseline
            text: "available"
            color: PeloraTheme.secondary
        }
        ArrivalBadge { view: card.view.arriving }
        Item { Layout.fillWidth: true }
        Spinner { visible: card.view.refreshing }
        PeloraButton {
            symbol: "arrow.clockwise"
            tip: "Refresh the balance"
            enabled: !card.view.busy
            Accessible.name: "Refresh"
            onClicked: card.view.refresh()
        }
    }
    Flow {
        width: parent.width
        visible: card.view.summary.figures.length
        spacing: 16

        Repeater {
            model: card.view.summary.figures

            Column {
                id: figure

                required property var modelData // CreditFigure

                spacing: 1

                PeloraText {
                    text: figure.modelData.amount
                    font: PeloraTheme.tabular(Qt.font({ pixelSize: 14, weight: Font.DemiBold }))
                }
                PeloraText {
                    text: figure.modelData.label
                    font: PeloraTheme.subheadline
                    color: PeloraTheme.secondary
                }
            }
        }
    }
    SettingsText {
        visible: text
        text: card.view.summary.reviewNote
        font: PeloraTheme.subheadline
    }
    SettingsText { text: card.view.summary.priceNote }
    Row {
        width: parent.width
        visible: card.view.summary.limitNote
        spacing: 6

        Symbol {
            id: shield

            y: 1
            name: "lock.shield"
            size: 12
            color: PeloraTheme.secondary
        }
        SettingsText {
            width: parent.width - shield.width - parent.spacing
            text: card.view.summary.limitNote
        }
    }
}
