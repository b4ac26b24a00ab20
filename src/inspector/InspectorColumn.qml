import QtQuick
import Pelora.Ui
import Pelora.Inspector

// The right column of the window.
Rectangle {
    id: column

    required property Inspector inspector
    // While there is nothing to tell of a job here, its card does.
    readonly property bool empty: inspector.shown === Inspector.Nothing
        || (inspector.shown === Inspector.Job && !job.children.length)

    color: PeloraTheme.inspector

    AssetInspector {
        anchors.fill: parent
        visible: column.inspector.shown === Inspector.Item
        inspector: column.inspector
    }
    JobInspector {
        id: job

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
