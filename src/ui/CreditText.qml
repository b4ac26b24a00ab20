import QtQuick
import Pelora.Ui

// Text in which credit amounts carry the credits' sign, in `tint`.
Text {
    required property string plain
    property color tint: PeloraTheme.rose

    text: CreditMark.styled(plain, tint)
    textFormat: Text.StyledText
    font: PeloraTheme.callout
    color: PeloraTheme.text
    Accessible.role: Accessible.StaticText
    Accessible.name: plain
}
