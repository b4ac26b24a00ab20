/*
 * Keeps the window's title and mode in line with the shared WorkspaceState. Changes come in as
 * signals from the state and the store; updateTitle() and followSearch() compare them with the
 * last known value, so repeated signals cause nothing. changeLocation() goes the other way and
 * resets filter, mode and selection together, which sets off the same signals.
 */
#include "app/library_view.h"

#include "base/text.h"

LibraryView::LibraryView(Services &services)
    : m_services(services)
{
    const WorkspaceState &state = services.state;
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryView::updateTitle);
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryView::followSearch);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryView::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryView::modeChanged);
    connect(&state, &WorkspaceState::columnsChanged, this, &LibraryView::columnsChanged);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryView::updateTitle);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (!(changes.tables() & LibraryTable::projects))
            return;
        // The location may name a project that no longer has a record; the window then goes to the
        // inbox rather than stay in a place that is gone.
        if (uuidFrom(m_services.state.filter().location) && !currentProject()) // its creation was undone, say
            changeLocation(QStringLiteral("inbox"));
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
    // Whatever isn't listed, a project's id included, gives All Media; updateTitle() then puts the
    // project's name in its place.
    return titles.value(place, QStringLiteral("All Media"));
}

void LibraryView::updateTitle()
{
    const WorkspaceState &state = m_services.state;
    QString title = titleOf(state.filter().location);
    // Saved references come before the project, so their title shows even inside one.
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
    // An asset seen from a contact sheet counts as part of the sheet, so the tab of the sheets
    // stays selected instead of the gallery's.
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

void LibraryView::changeLocation(const QString &location)
{
    WorkspaceState &state = m_services.state;
    // Read first, because setFilter() sets off followSearch(), which may change the mode this
    // depends on.
    const WorkspaceMode::Kind tab = tabOf(state);
    GalleryFilter filter = state.filter().cleared();
    filter.location = location;
    state.setFilter(filter);
    // Contact sheets and sequences have places, too.
    const bool stays = tab == WorkspaceMode::contactSheets || tab == WorkspaceMode::sequences;
    // From a sequence this leads to sequences, from a lineage to the gallery.
    state.setMode({stays ? tab : WorkspaceMode::gallery});
    state.select({}, std::nullopt);
}

Choice LibraryView::gallery()
{
    return {.title = QStringLiteral("Gallery"),
        .action = [this] { m_services.state.setMode({WorkspaceMode::gallery}); },
        .selected = tabOf(m_services.state) == WorkspaceMode::gallery,
        .symbol = QStringLiteral("square.grid.2x2"),
        .keys = QStringLiteral("Ctrl+1")};
}

void LibraryView::followSearch()
{
    WorkspaceState &state = m_services.state;
    const QString search = state.filter().search;
    // The search is remembered before the mode is checked, so a change made outside the gallery
    // isn't acted on later. Typing "cat" in the gallery switches to searchResults, and emptying
    // the search switches back.
    if (std::exchange(m_search, search) != search && state.mode().isGallery())
        state.setMode({search.isEmpty() ? WorkspaceMode::gallery : WorkspaceMode::searchResults});
}
