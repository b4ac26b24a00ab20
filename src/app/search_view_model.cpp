/*
 * Reads and writes the window's search text, either in the text object of the shown page or, where
 * that page has none, in the search string of the workspace filter.
 */
#include "app/search_view_model.h"

SearchViewModel::SearchViewModel(WorkspaceState &state, const CentralPages &pages)
    : m_state(state)
    , m_pages(pages)
{
    connect(&state, &WorkspaceState::filterChanged, this, &SearchViewModel::changed);
    connect(&pages, &CentralPages::searchChanged, this, &SearchViewModel::changed);
    connect(&pages, &CentralPages::changed, this, &SearchViewModel::changed);
}

const QString &SearchViewModel::text() const
{
    return search().text ? search().text->text() : m_state.filter().search;
}

void SearchViewModel::setText(const QString &text)
{
    if (search().text)
        return search().text->setText(text);
    // Works on a copy of the whole filter, so that its other fields keep their values when it is
    // set back.
    GalleryFilter filter = m_state.filter();
    filter.search = text;
    m_state.setFilter(filter);
}

QString SearchViewModel::placeholder() const
{
    return search().placeholder.isEmpty() ? u"Search media"_s : search().placeholder;
}

void SearchViewModel::begin()
{
    // A page with a placeholder of its own keeps its mode; elsewhere typing leads to the search
    // results.
    if (search().placeholder.isEmpty())
        m_state.setMode({WorkspaceMode::searchResults});
}
