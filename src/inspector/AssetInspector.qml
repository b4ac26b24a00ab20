import Pelora.Inspector

// One item of the library: what it is, how it was made, and what can be done with it.
InspectorPage {
    id: page

    required property Inspector inspector

    kind: inspector.preview.item.type

    ItemPreview { width: page.room; inspector: page.inspector }
    ItemActions { width: page.room; inspector: page.inspector }
    OverviewSection { width: page.room; inspector: page.inspector }
    GenerationSection { width: page.room; inspector: page.inspector }
    ReferencesSection { width: page.room; inspector: page.inspector }
    PartsSection { width: page.room; inspector: page.inspector }
    LineageSection { width: page.room; inspector: page.inspector }
    FileSection { width: page.room; inspector: page.inspector }
    OrganisationRow { width: page.room; inspector: page.inspector }
}
