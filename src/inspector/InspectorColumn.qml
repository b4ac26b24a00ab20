import QtQuick
import Pelora.Ui
import Pelora.Inspector

// The right column of the window.
Rectangle {
    id: column

    required property Inspector inspector
    readonly property bool empty: inspector.shown === Inspector.Nothing
    readonly property Item focused: Window.activeFocusItem

    color: PeloraTheme.inspector
    onFocusedChanged: inspector.setTyping(Keyboard.typesInto(column))

    AssetInspector {
        anchors.fill: parent
        visible: column.inspector.shown === Inspector.Item
        inspector: column.inspector
    }
    JobInspector {
        anchors.fill: parent
        visible: column.inspector.shown === Inspector.Job
        inspector: column.inspector
    }
    InspectorHeader {
        width: parent.width
        visible: column.empty
    }
    QuietEmptyState {
        anchors.centerIn: parent
        widest: parent.width - 48
        visible: column.empty
        title: column.inspector.title
        message: column.inspector.message
    }
}
