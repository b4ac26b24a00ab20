import QtQuick
import Pelora.Ui
import Pelora.Reports

// Leads to the cost report from the top of the window.
PlainButton {
    id: button

    required property CostButtonViewModel view
    property bool compact: false

    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: 24
    horizontalPadding: 9
    reach: 0
    lit: false
    symbol: "chart.bar.xaxis"
    text: compact ? "Costs" : "Cost Report"
    font.family: PeloraTheme.subheadline.family
    font.pixelSize: 11
    font.weight: Font.DemiBold
    color: PeloraTheme.rose
    tip: view.tip
    Accessible.name: view.spoken
    onClicked: view.open()

    background: Rectangle {
        radius: height / 2
        color: Qt.alpha(PeloraTheme.rose, button.view.lit ? 0.26 : button.hovered ? 0.2 : 0.14)
        border.color: Qt.alpha(PeloraTheme.rose, button.view.lit ? 0.9 : 0.45)
    }
}
