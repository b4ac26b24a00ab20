import QtQuick
import Pelora.Ui

// A system symbol beside text of `size`; hidden from assistive technology, which reads the control it stands in.
Text {
    required property string name
    property real size: 12

    text: Symbols.ligature(name)
    textFormat: Text.PlainText
    font.family: Symbols.fontFamily
    font.pixelSize: Math.round(size * 4 / 3) // the font leaves a margin around each picture
    color: PeloraTheme.text
    rotation: Symbols.rotation(name)
    horizontalAlignment: Text.AlignHCenter
    verticalAlignment: Text.AlignVCenter
    Accessible.ignored: true
}
