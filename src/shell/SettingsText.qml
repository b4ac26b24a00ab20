import QtQuick
import Pelora.Ui

// An explanation in a card of the settings.
PeloraText {
    width: parent.width
    wrapMode: Text.Wrap
    lineHeight: 1.15
    font: PeloraTheme.callout
    color: PeloraTheme.secondary
}
