pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Inspector

// The parts into which a sound was separated.
InspectorSection {
    id: section

    required property Inspector inspector

    visible: inspector.parts.there
    title: "Parts"

    Repeater {
        model: section.expanded ? section.inspector.parts.parts : null

        SoundPartRow { inspector: section.inspector }
    }
}
