#include "app/library_view_model.h"

#include <algorithm>

LibraryViewModel::LibraryViewModel(Services &services, ComposerState &composer)
    : m_services(services)
    , m_composer(composer)
{
    const WorkspaceState &state = services.state;
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::updateTitle);
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::followSearch);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::modeChanged);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::updateTabs);
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::updateTabs);
    connect(&state, &WorkspaceState::columnsChanged, this, &LibraryViewModel::columnsChanged);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryViewModel::updateTitle);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryViewModel::updateTabs);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & (LibraryTable::projects | LibraryTable::contactSheets))
            updateTabs();
        if (!(changes.tables() & LibraryTable::projects))
            return;
        if (m_services.state.filter().location.projectID() && !currentProject()) // its creation was undone, say
            changeLocation(Place::inbox);
        updateTitle();
    });
    updateTitle();
    updateTabs();
    for (const auto &[place, kind] : {std::pair(WorkspaceMenu::gallery, WorkspaceMode::gallery),
             std::pair(WorkspaceMenu::contactSheets, WorkspaceMode::contactSheets)}) {
        if (kind == WorkspaceMode::gallery || services.pages.offers(kind)) {
            services.commands.add(place, [this, kind = kind] {
                const Choice tab = this->tab(kind);
                return Choice{.title = tab.title, .action = tab.action, .keys = tab.keys};
            });
        }
    }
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
    const bool stays = (tab == WorkspaceMode::contactSheets && (location != Place::trash || hasTrashedSheets()))
        || tab == WorkspaceMode::sequences;
    state.setMode({stays ? tab : WorkspaceMode::gallery});
    state.select({}, std::nullopt);
    m_composer.setProjectID(currentProject() ? location.projectID() : std::nullopt);
}

bool LibraryViewModel::hasTrashedSheets() const
{
    return std::ranges::any_of(
        m_services.store.tables().contactSheets.rows(), [](const ContactSheet *sheet) { return sheet->deletedAt.has_value(); });
}

bool LibraryViewModel::offers(WorkspaceMode::Kind tab) const
{
    if (!m_services.pages.offers(tab))
        return false;
    if (tab == WorkspaceMode::gallery || tab == m_tab)
        return true;
    if (tab == WorkspaceMode::projectReferences)
        return currentProject();
    return m_services.state.filter().location != Place::trash || hasTrashedSheets();
}

void LibraryViewModel::updateTabs()
{
    const WorkspaceMode::Kind tab = std::exchange(m_tab, tabOf(m_services.state));
    QList<WorkspaceMode::Kind> tabs;
    for (const WorkspaceMode::Kind kind :
        {WorkspaceMode::gallery, WorkspaceMode::contactSheets, WorkspaceMode::projectReferences}) {
        if (offers(kind))
            tabs.append(kind);
    }
    if (std::exchange(m_tabs, tabs) != tabs || tab != m_tab)
        Q_EMIT tabsChanged();
}

QList<Choice> LibraryViewModel::tabs()
{
    QList<Choice> tabs;
    for (const WorkspaceMode::Kind kind : m_tabs)
        tabs.append(tab(kind));
    return tabs;
}

Choice LibraryViewModel::tab(WorkspaceMode::Kind kind)
{
    WorkspaceState &state = m_services.state;
    Choice tab{.title = WorkspaceMode{kind}.title(),
        .action = [&state, kind] { state.setMode({kind}); },
        .selected = kind == m_tab,
        .symbol = u"square.grid.2x2"_s,
        .keys = u"Ctrl+1"_s};
    if (kind == WorkspaceMode::contactSheets) {
        tab.symbol = u"rectangle.split.2x2"_s;
        tab.keys = u"Ctrl+2"_s;
    } else if (kind == WorkspaceMode::projectReferences) {
        tab.symbol = u"person.crop.rectangle.stack"_s;
        tab.keys.clear();
        tab.action = [this, &state] {
            if (m_tab == WorkspaceMode::projectReferences)
                return;
            state.setMode({WorkspaceMode::projectReferences});
            state.select({}, std::nullopt);
        };
    }
    return tab;
}

void LibraryViewModel::addReference()
{
    const Project *project = currentProject();
    const bool ofProject = project && m_services.state.mode().kind == WorkspaceMode::projectReferences;
    m_services.savedReferences.setDraft(SavedReferenceDraft{.projectID = ofProject ? std::optional(project->id) : std::nullopt});
}

void LibraryViewModel::followSearch()
{
    WorkspaceState &state = m_services.state;
    const QString search = state.filter().search;
    if (std::exchange(m_search, search) != search && state.mode().isGallery())
        state.setMode({search.isEmpty() ? WorkspaceMode::gallery : WorkspaceMode::searchResults});
}
