/*
 * Presents the gallery filter held in the shared WorkspaceState and writes edits back to it. Edits
 * to single fields go through change(), which hands a whole modified filter to the state; the
 * state's filterChanged then leads to update(), which rebuilds the removable chips and emits
 * changed().
 */
#include "app/filter_view.h"

#include "store/workspace_state.h"

FilterView::FilterView(WorkspaceState &state)
    : m_state(state)
{
    connect(&state, &WorkspaceState::filterChanged, this, &FilterView::update);
    update();
}

template<class Change>
void FilterView::change(Change change)
{
    // Works on a copy, so the state gets one finished filter rather than a half-made change.
    GalleryFilter filter = m_state.filter();
    change(filter);
    m_state.setFilter(filter);
}

void FilterView::update()
{
    m_active.clear();
    // The action copies clear out of the loop's element, because it may run long after the list is
    // gone.
    for (const ActiveFilter &active : activeFilters(m_state.filter()))
        m_active.append({.title = active.label, .action = [this, clear = active.clear] { change(clear); }});
    Q_EMIT changed();
}

QString FilterView::search() const
{
    return m_state.filter().search;
}

void FilterView::setSearch(const QString &text)
{
    change([&](GalleryFilter &filter) { filter.search = text; });
}

void FilterView::beginSearch()
{
    m_state.setMode({WorkspaceMode::searchResults});
}

QList<FilterChips> FilterView::rows()
{
    QList<FilterChips> rows;
    for (const FilterRow &row : filterRows()) {
        FilterChips chips{row.title, {}};
        for (const FilterRow::Choice &choice : row.choices)
            chips.choices.append({choice.value, choice.label});
        rows.append(chips);
    }
    return rows;
}

QStringList FilterView::selections() const
{
    QStringList selections;
    for (const FilterRow &row : filterRows())
        selections.append(row.value(m_state.filter()));
    return selections;
}

void FilterView::choose(int row, const QString &value)
{
    // The row is an index into filterRows(), in the same order as rows() and selections().
    change([&](GalleryFilter &filter) { filterRows().at(row).choose(filter, value); });
}

bool FilterView::favoritesOnly() const
{
    return m_state.filter().favoritesOnly;
}

void FilterView::setFavoritesOnly(bool only)
{
    change([&](GalleryFilter &filter) { filter.favoritesOnly = only; });
}

void FilterView::reset()
{
    m_state.clearFilters();
}

void FilterView::clearAll()
{
    reset();
    // Unlike reset(), this also leaves the mode the user was in.
    m_state.setMode({WorkspaceMode::gallery});
}

QString FilterView::sortTitle() const
{
    return label(m_state.filter().sort);
}

bool FilterView::isSorted() const
{
    return m_state.filter().sort != GallerySort::newest;
}

QList<Choice> FilterView::sorts()
{
    QList<Choice> sorts;
    // The cast needs enumerators that count up from 0 without gaps, with one entry in rawValues
    // for each.
    for (std::size_t i = 0; i < rawValues<GallerySort>.size(); ++i) {
        const auto sort = GallerySort(i);
        sorts.append({.title = label(sort),
            .action = [this, sort] { m_state.chooseSort(sort); },
            .selected = sort == m_state.filter().sort});
    }
    return sorts;
}
