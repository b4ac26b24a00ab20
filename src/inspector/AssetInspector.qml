import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Inspector

// One item of the library: what it is, how it was made, and what can be done with it.
Item {
    id: page

    required property Inspector inspector

    InspectorHeader {
        id: header

        width: parent.width
        kind: page.inspector.preview.item.type
    }
    Flickable {
        id: view

        anchors.fill: parent
        anchors.topMargin: header.height
        contentHeight: sections.height + 14
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: PeloraScrollBar { }

        // A layout inside of layouts loses track of texts that wrap, so only what a section holds is one.
        Column {
            id: sections

            x: 14
            width: view.width - 28
            spacing: 14

            ItemPreview { width: sections.width; inspector: page.inspector }
            ItemActions { width: sections.width; inspector: page.inspector }
            OverviewSection { width: sections.width; inspector: page.inspector }
            GenerationSection { width: sections.width; inspector: page.inspector }
            ReferencesSection { width: sections.width; inspector: page.inspector }
            PartsSection { width: sections.width; inspector: page.inspector }
            LineageSection { width: sections.width; inspector: page.inspector }
            FileSection { width: sections.width; inspector: page.inspector }
            OrganisationRow { width: sections.width; inspector: page.inspector }
        }
    }
}
