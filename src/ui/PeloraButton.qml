import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A button with a face, as large as `PeloraButtonStyle` says where it stands.
T.Button {
    id: button

    property string symbol
    property string tip
    property bool prominent: false
    property color tint: destructive ? PeloraTheme.destructive : PeloraTheme.rose // of a prominent one
    property bool destructive: false
    // "Return" for what a panel is there for, unless another button has the keyboard. "Escape" for the way out.
    property string shortcut
    // What the face shows
    property bool lit: enabled && hover.inside
    property bool ringed: activeFocus // also once it has the keyboard back: the next key presses it

    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    implicitHeight: PeloraButtonStyle.height
    horizontalPadding: PeloraButtonStyle.padding
    font.family: PeloraTheme.body.family
    font.pixelSize: PeloraButtonStyle.fontSize
    font.weight: Font.Medium
    opacity: enabled ? 1 : 0.5
    focusPolicy: Qt.TabFocus // a click leaves the keyboard in the field where someone types
    Accessible.name: text || tip
    Accessible.description: text ? tip : ""
    Tip.text: tip
    // The first click may bring another button to this place. The second half of a double click isn't meant for that.
    onDoubleClicked: {}
    Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()

    contentItem: AccentIconLabelStyle {
        symbol: button.symbol
        text: button.text
        font: button.font
        color: button.prominent ? "white" : button.destructive ? PeloraTheme.destructive : PeloraTheme.text
        symbolColor: button.prominent ? "white" : button.tint
    }
    background: Rectangle {
        property real light: button.lit ? 1 : 0

        radius: 4
        color: button.prominent ? Qt.alpha(button.tint, button.down ? 0.88 : 1 - 0.12 * light)
            : button.down ? PeloraTheme.controlPressed : PeloraTheme.mix(PeloraTheme.control, PeloraTheme.controlHover, light)
        border.width: button.prominent ? 0 : 1
        border.color: PeloraTheme.mix(PeloraTheme.controlBorder, Qt.alpha(PeloraTheme.rose, 0.75), light)

        Behavior on light {
            NumberAnimation { duration: 120; easing.type: Easing.OutQuad }
        }

        FocusRing { visible: button.ringed }
    }

    QuietHover { id: hover }
    Shortcut {
        sequences: button.shortcut === "Return" ? ["Return", "Enter"] : [button.shortcut]
        enabled: button.shortcut && button.enabled && button.visible
        autoRepeat: false
        onActivated: button.clicked()
    }
}
