import QtQuick
import Pelora.Ui

// Text that is shown as it stands, never as markup, and that assistive technology reads.
Text {
    textFormat: Text.PlainText
    font.family: PeloraTheme.callout.family
    font.pixelSize: 12
    color: PeloraTheme.text
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
