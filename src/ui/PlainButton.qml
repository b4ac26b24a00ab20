import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A button without a face: a text in the colour of its surroundings, with or without a symbol. A symbol alone is a
// `SymbolButton`.
T.AbstractButton {
    id: button

    property string symbol
    property string tip
    property color color: PeloraTheme.text
    property color symbolColor: color
    property bool lit: enabled && hover.inside
    property bool ringed: activeFocus
    property real reach: 4 // how far its light, and the clicks that it takes, reach beyond it

    implicitWidth: implicitContentWidth
    implicitHeight: implicitContentHeight
    font: PeloraTheme.callout
    opacity: !enabled ? 0.4 : down ? 0.6 : 1
    focusPolicy: Qt.TabFocus
    Accessible.name: text || tip
    Accessible.description: text ? tip : ""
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

    // The button itself lies as close to its neighbours as text does.
    containmentMask: Item {
        x: -button.reach
        y: -button.reach
        width: button.width + 2 * button.reach
        height: button.height + 2 * button.reach
    }

    Rectangle {
        z: -1
        anchors.fill: parent
        anchors.margins: -button.reach
        radius: 5
        color: PeloraTheme.text
        opacity: button.lit ? 0.09 : 0

        Behavior on opacity {
            NumberAnimation { duration: 120; easing.type: Easing.OutQuad }
        }
    }
    FocusRing {
        anchors.margins: -button.reach - 1
        visible: button.ringed
    }
    QuietHover {
        id: hover

        anchors.margins: -button.reach
    }
}
