import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A button without a face: a symbol, a text or both in the colour of its surroundings.
T.AbstractButton {
    id: button

    property string symbol
    property string tip
    property color color: PeloraTheme.text
    property color symbolColor: color
    property bool lit: enabled && hover.inside
    property bool ringed: visualFocus

    implicitWidth: implicitContentWidth
    implicitHeight: implicitContentHeight
    font: PeloraTheme.callout
    opacity: !enabled ? 0.4 : down ? 0.6 : 1
    focusPolicy: Qt.TabFocus
    Accessible.name: text || tip
    Tip.text: tip
    Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()

    contentItem: AccentIconLabelStyle {
        symbol: button.symbol
        text: button.text
        font: button.font
        color: button.color
        symbolColor: button.symbolColor
    }

    // Reaches a little beyond the button, which lies as close to its neighbours as text does.
    Rectangle {
        z: -1
        anchors.fill: parent
        anchors.margins: -4
        radius: 5
        color: PeloraTheme.text
        opacity: button.lit ? 0.09 : 0

        Behavior on opacity {
            NumberAnimation { duration: 120; easing.type: Easing.OutQuad }
        }
    }
    FocusRing {
        anchors.margins: -5
        visible: button.ringed
    }
    QuietHover { id: hover }
}
