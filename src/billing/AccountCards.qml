import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// The signed-in account: who it is, the balance, and what can be bought.
Column {
    id: cards

    required property AccountViewModel view

    spacing: 12

    SettingsCard {
        width: parent.width

        RowLayout {
            width: parent.width
            spacing: 12

            Rectangle {
                implicitWidth: 38
                implicitHeight: 38
                radius: 19
                color: PeloraTheme.rose

                PeloraText {
                    anchors.centerIn: parent
                    text: cards.view.summary.initial
                    font.pixelSize: 17
                    font.weight: Font.DemiBold
                    color: "white"
                    Accessible.ignored: true
                }
            }
            ColumnLayout {
                spacing: 3

                SelectableText {
                    Layout.fillWidth: true
                    text: cards.view.summary.name
                    wrapMode: TextEdit.WrapAnywhere
                    font.pixelSize: 14
                    font.weight: Font.DemiBold
                }
                PeloraText {
                    visible: !cards.view.summary.plan && !cards.view.mustSignIn
                    text: "Signed in"
                    color: PeloraTheme.secondary
                }
                RowLayout {
                    visible: cards.view.summary.plan
                    spacing: 6

                    Rectangle {
                        implicitWidth: plan.implicitWidth + 12
                        implicitHeight: plan.implicitHeight + 4
                        Layout.maximumWidth: 200
                        radius: 3
                        color: "transparent"
                        border.color: Qt.alpha(PeloraTheme.rose, 0.6)

                        PeloraText {
                            id: plan

                            x: 6
                            y: 2
                            width: parent.width - 12
                            text: cards.view.summary.plan
                            elide: Text.ElideRight
                            font.pixelSize: 10
                            font.weight: Font.DemiBold
                            font.letterSpacing: 0.8
                            color: PeloraTheme.rose
                        }
                    }
                    PeloraText {
                        Layout.fillWidth: true
                        text: cards.view.summary.period
                        elide: Text.ElideRight
                        color: PeloraTheme.secondary
                    }
                }
            }
            PeloraButton {
                text: "Sign Out"
                enabled: !cards.view.busy
                onClicked: cards.view.signOut()
            }
        }
    }
    BalanceCard {
        width: parent.width
        view: cards.view
    }
    CreditPacksCard {
        width: parent.width
        view: cards.view
    }
    AccountRowsCard {
        width: parent.width
        title: "Plans"
        rows: cards.view.plans
        busy: cards.view.busy
        action: "Subscribe…"
        onChosen: id => cards.view.subscribe(id)
    }
    AccountRowsCard {
        width: parent.width
        title: "Signed-in Computers"
        rows: cards.view.devices
        busy: cards.view.busy
        action: "Sign Out"
        onChosen: id => cards.view.revoke(id)
    }
}
