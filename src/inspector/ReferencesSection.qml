import QtQuick
import Pelora.Inspector

// The images that the model was given.
InspectorSection {
    id: section

    required property Inspector inspector

    visible: inspector.origin.hasReferences
    title: "References"

    LinkedItemList {
        inspector: section.inspector
        model: section.expanded ? section.inspector.origin.references : null
    }
}
