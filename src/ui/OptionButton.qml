import QtQuick
import QtQuick.Templates as T

// One of a few values that are all in sight, of which one is `checked`. Whoever shows them changes that after a click. Each is a
// stop of the Tab key, and the arrow keys lead to its neighbours.
T.RadioButton {
    autoExclusive: false
    checkable: false
    focusPolicy: Qt.TabFocus
    Accessible.name: text
    Accessible.checked: checked
    Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    Keys.onLeftPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    Keys.onUpPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    Keys.onRightPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onDownPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
}
