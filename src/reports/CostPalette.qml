import QtQuick
import Pelora.Ui

// The colours that tell kinds of work, and ways of payment, apart.
QtObject {
    readonly property color rose: PeloraTheme.rose
    readonly property color indigo: Qt.alpha(PeloraTheme.dark ? "#5e5ce6" : "#5856d6", 0.8)
    readonly property color teal: PeloraTheme.dark ? "#40c8e0" : "#30b0c7"
    readonly property color orange: PeloraTheme.dark ? "#ff9f0a" : "#ff9500"

    readonly property var kinds: [teal, rose, indigo] // as CostBreakdown::Kind counts them
    readonly property var payment: [rose, indigo, teal, orange]
}
