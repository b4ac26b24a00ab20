pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Shell

// Shows the current one of its pages. Each is made when it is first shown, and then keeps its state while others are.
FocusScope {
    id: stack

    required property Pages pages

    // Tab leads on from what has the keyboard, also where that is no stop itself. (Qt would begin anew at the window's top.)
    Keys.onTabPressed: Window.activeFocusItem.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: Window.activeFocusItem.nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

    Repeater {
        model: stack.pages.pages

        Loader {
            required property int index
            required property var modelData // Page
            readonly property bool current: index === stack.pages.current

            function follow() {
                if (current && status === Loader.Null)
                    setSource(modelData.file, { view: modelData.view, focus: true });
            }

            anchors.fill: parent
            visible: current
            focus: current
            onCurrentChanged: follow()
            Component.onCompleted: follow()
        }
    }
}
