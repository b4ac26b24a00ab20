import QtQuick
import Pelora.Ui
import Pelora.Reports

// How often something was paid for, and what that came to.
Row {
    required property costShare part

    PeloraText {
        text: parent.part.count
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
    PeloraText {
        text: parent.part.amount
        font: PeloraTheme.tabular(Qt.font({ pixelSize: 12, weight: Font.Medium }))
    }
}
