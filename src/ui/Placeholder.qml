import QtQuick
import Pelora.Ui

// What an empty field says.
Text {
    required property var field // one or many lines

    x: field.leftPadding
    y: field.topPadding
    width: field.width - field.leftPadding - field.rightPadding
    visible: !field.length && !field.preeditText
    text: field.placeholderText
    textFormat: Text.PlainText
    elide: Text.ElideRight
    font: field.font
    color: PeloraTheme.placeholder
    Accessible.ignored: true
}
