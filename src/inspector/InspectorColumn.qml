import QtQuick
import Pelora.Ui
import Pelora.Inspector

// The right column of the window.
Rectangle {
    id: column

    required property Inspector inspector

    color: PeloraTheme.inspector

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
        visible: column.inspector.shown === Inspector.Nothing
    }
    QuietEmptyState {
        anchors.centerIn: parent
        width: parent.width - 28
        visible: column.inspector.shown === Inspector.Nothing
        title: column.inspector.title
        message: column.inspector.message
    }
}
