import QtQuick
import Pelora.Ui

// The title of a group of `MenuRow`s.
Text {
    required property string title

    leftPadding: 8
    rightPadding: 8
    topPadding: 6
    bottomPadding: 3
    text: title.toUpperCase()
    textFormat: Text.PlainText
    horizontalAlignment: Text.AlignLeft
    font.pixelSize: 10
    font.weight: Font.DemiBold
    font.letterSpacing: 0.8
    color: PeloraTheme.secondary
    Accessible.name: title
}
