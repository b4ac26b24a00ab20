#include "app/library_view_model.h"

LibraryViewModel::LibraryViewModel(Services &services, ComposerState &composer)
    : m_services(services)
    , m_composer(composer)
{
    const WorkspaceState &state = services.state;
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::updateTitle);
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::followSearch);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::modeChanged);
    connect(&state, &WorkspaceState::columnsChanged, this, &LibraryViewModel::columnsChanged);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryViewModel::updateTitle);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (!(changes.tables() & LibraryTable::projects))
            return;
        if (m_services.state.filter().location.projectID() && !currentProject()) // its creation was undone, say
            changeLocation(Place::inbox);
        updateTitle();
    });
    updateTitle();
    services.commands.add(Commands::Workspace, 110, [this] {
        const Choice tab = gallery();
        return Choice{.title = tab.title, .action = tab.action, .keys = tab.keys};
    });
}

const Project *LibraryViewModel::currentProject() const
{
    const auto id = m_services.state.filter().location.projectID();
    return id ? m_services.store.tables().projects.record(*id) : nullptr;
}

void LibraryViewModel::updateTitle()
{
    const WorkspaceState &state = m_services.state;
    QString title = state.filter().location.title();
    if (state.mode().kind == WorkspaceMode::savedReferences)
        title = state.mode().title();
    else if (const Project *project = currentProject())
        title = project->name;
    if (std::exchange(m_title, title) != title)
        Q_EMIT titleChanged();
}

// The tab under which the window shows what it shows.
static WorkspaceMode::Kind tabOf(const WorkspaceState &state)
{
    const WorkspaceMode::Kind kind = state.viewingContactAsset() ? WorkspaceMode::contactSheet : state.mode().kind;
    switch (kind) {
    case WorkspaceMode::contactSheet:
        return WorkspaceMode::contactSheets;
    case WorkspaceMode::sequence:
        return WorkspaceMode::sequences;
    case WorkspaceMode::savedReferences:
        return WorkspaceMode::projectReferences;
    case WorkspaceMode::asset:
    case WorkspaceMode::generation:
    case WorkspaceMode::lineage:
    case WorkspaceMode::searchResults:
        return WorkspaceMode::gallery;
    default:
        return kind;
    }
}

void LibraryViewModel::changeLocation(const Place &location)
{
    WorkspaceState &state = m_services.state;
    const WorkspaceMode::Kind tab = tabOf(state);
    GalleryFilter filter = state.filter().cleared();
    filter.location = location;
    state.setFilter(filter);
    // Contact sheets and sequences have places, too.
    const bool stays = tab == WorkspaceMode::contactSheets || tab == WorkspaceMode::sequences;
    state.setMode({stays ? tab : WorkspaceMode::gallery});
    state.select({}, std::nullopt);
    m_composer.setProjectID(currentProject() ? location.projectID() : std::nullopt);
}

Choice LibraryViewModel::gallery()
{
    return {.title = QStringLiteral("Gallery"),
        .action = [this] { m_services.state.setMode({WorkspaceMode::gallery}); },
        .selected = tabOf(m_services.state) == WorkspaceMode::gallery,
        .symbol = QStringLiteral("square.grid.2x2"),
        .keys = QStringLiteral("Ctrl+1")};
}

void LibraryViewModel::followSearch()
{
    WorkspaceState &state = m_services.state;
    const QString search = state.filter().search;
    if (std::exchange(m_search, search) != search && state.mode().isGallery())
        state.setMode({search.isEmpty() ? WorkspaceMode::gallery : WorkspaceMode::searchResults});
}
