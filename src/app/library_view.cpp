#include "app/library_view.h"

#include "base/text.h"

LibraryView::LibraryView(Services &services)
    : m_services(services)
{
    const WorkspaceState &state = services.state;
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryView::updateTitle);
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryView::followSearch);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryView::updateTitle);
    connect(&state, &WorkspaceState::columnsChanged, this, &LibraryView::columnsChanged);
    connect(&services.items, &GalleryModel::shownChanged, this, &LibraryView::dropHiddenSelection);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryView::updateTitle);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::projects)
            updateTitle();
    });
    updateTitle();
}

const Project *LibraryView::currentProject() const
{
    const auto id = uuidFrom(m_services.state.filter().location);
    return id ? m_services.store.tables().projects.record(*id) : nullptr;
}

static QString titleOf(const QString &place)
{
    static const QHash<QString, QString> titles{{QStringLiteral("inbox"), QStringLiteral("Inbox")},
        {QStringLiteral("recent"), QStringLiteral("Recent")}, {QStringLiteral("favorites"), QStringLiteral("Favorites")},
        {QStringLiteral("trash"), QStringLiteral("Trash")}};
    return titles.value(place, QStringLiteral("All Media"));
}

void LibraryView::updateTitle()
{
    const Project *project = currentProject();
    const WorkspaceMode &mode = m_services.state.mode();
    const QString title = mode.kind == WorkspaceMode::savedReferences ? mode.title()
        : project                                                     ? project->name
                                                                      : titleOf(m_services.state.filter().location);
    if (std::exchange(m_title, title) != title)
        Q_EMIT titleChanged();
}

// Another place shows the same kind of things as the one before.
void LibraryView::changeLocation(const QString &location)
{
    WorkspaceState &state = m_services.state;
    const WorkspaceMode::Kind kind = state.mode().kind;
    const bool sheets =
        kind == WorkspaceMode::contactSheet || kind == WorkspaceMode::contactSheets || state.viewingContactAsset();
    const bool sequences = kind == WorkspaceMode::sequence || kind == WorkspaceMode::sequences;
    GalleryFilter filter = state.filter().cleared();
    filter.location = location;
    state.setFilter(filter);
    state.setMode({sheets ? WorkspaceMode::contactSheets : sequences ? WorkspaceMode::sequences : WorkspaceMode::gallery});
    state.select({}, std::nullopt);
}

void LibraryView::followSearch()
{
    WorkspaceState &state = m_services.state;
    const QString search = state.filter().search;
    if (std::exchange(m_search, search) != search && state.mode().isGallery())
        state.setMode({search.isEmpty() ? WorkspaceMode::gallery : WorkspaceMode::searchResults});
}

// Nothing happens to items that the user doesn't see.
void LibraryView::dropHiddenSelection()
{
    WorkspaceState &state = m_services.state;
    if (!state.mode().isGallery())
        return;
    QSet<QUuid> shown = state.selection();
    shown.removeIf([this](const QUuid &id) { return m_services.items.rowOf(id) < 0; });
    state.select(shown, state.inspectedID());
}
