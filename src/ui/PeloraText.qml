import QtQuick
import Pelora.Ui

// Text that is shown as it stands, never as markup, and that assistive technology reads. A name in Arabic or Hebrew begins at the
// left like its neighbours; only a paragraph has a side of its own.
Text {
    textFormat: Text.PlainText
    horizontalAlignment: wrapMode === Text.NoWrap ? Text.AlignLeft : undefined
    font.family: PeloraTheme.callout.family
    font.pixelSize: 12
    color: PeloraTheme.text
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
