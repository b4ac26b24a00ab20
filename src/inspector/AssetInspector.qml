import QtQuick
import QtQuick.Layouts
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

        ColumnLayout {
            id: sections

            x: 14
            width: view.width - 28
            spacing: 14

            ItemPreview { inspector: page.inspector }
            ItemActions { inspector: page.inspector }
            OverviewSection { inspector: page.inspector }
            GenerationSection { inspector: page.inspector }
            ReferencesSection { inspector: page.inspector }
            PartsSection { inspector: page.inspector }
            LineageSection { inspector: page.inspector }
            FileSection { inspector: page.inspector }
            OrganisationRow { inspector: page.inspector }
        }
    }
}
