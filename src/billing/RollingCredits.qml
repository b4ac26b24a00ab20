import QtQuick
import Pelora.Ui
import Pelora.Billing

// The balance, which counts up as bought credits arrive in it.
PeloraText {
    id: figure

    required property ArrivingCredits view
    property real microcredits: view.balance

    text: view.shown(microcredits)

    Behavior on microcredits {
        enabled: figure.view.revealed && !PeloraTheme.reduceMotion

        NumberAnimation { duration: 2000; easing.type: Easing.OutQuad }
    }
}
