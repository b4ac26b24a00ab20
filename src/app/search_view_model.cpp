#include "app/search_view_model.h"

SearchViewModel::SearchViewModel(WorkspaceState &state)
    : m_state(state)
{
    connect(&state, &WorkspaceState::filterChanged, this, &SearchViewModel::changed);
    connect(&state, &WorkspaceState::listSearchChanged, this, &SearchViewModel::changed);
    connect(&state, &WorkspaceState::modeChanged, this, &SearchViewModel::changed);
}

const QString &SearchViewModel::text() const
{
    const WorkspaceMode &mode = m_state.mode();
    if (mode.isReferences())
        return m_state.referenceSearch();
    return mode.kind == WorkspaceMode::activity ? m_state.historySearch() : m_state.filter().search;
}

void SearchViewModel::setText(const QString &text)
{
    const WorkspaceMode &mode = m_state.mode();
    if (mode.isReferences())
        return m_state.setReferenceSearch(text);
    if (mode.kind == WorkspaceMode::activity)
        return m_state.setHistorySearch(text);
    GalleryFilter filter = m_state.filter();
    filter.search = text;
    m_state.setFilter(filter);
}

QString SearchViewModel::placeholder() const
{
    switch (m_state.mode().kind) {
    case WorkspaceMode::projectReferences:
    case WorkspaceMode::savedReferences:
        return u"Search references"_s;
    case WorkspaceMode::contactSheets:
        return u"Search contact sheets"_s;
    case WorkspaceMode::sequences:
        return u"Search sequences"_s;
    case WorkspaceMode::activity:
        return u"Search history"_s;
    default:
        return u"Search media"_s;
    }
}

// Lists with a search of their own go on showing; from everywhere else the search leads to the gallery's results.
void SearchViewModel::begin()
{
    switch (m_state.mode().kind) {
    case WorkspaceMode::projectReferences:
    case WorkspaceMode::savedReferences:
    case WorkspaceMode::contactSheets:
    case WorkspaceMode::sequences:
    case WorkspaceMode::sequence:
    case WorkspaceMode::activity:
        return;
    default:
        m_state.setMode({WorkspaceMode::searchResults});
    }
}
