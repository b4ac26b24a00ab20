/*
 * Translates between the gallery's filter and what the window shows of it. The filter itself stays
 * in WorkspaceState: a choice changes a copy and sets that, and filterChanged then leads to
 * update(), which rebuilds the list of active filters and emits changed().
 */
#include "gallery/filter_view_model.h"

#include "store/workspace_state.h"

FilterViewModel::FilterViewModel(WorkspaceState &state)
    : m_state(state)
{
    connect(&state, &WorkspaceState::filterChanged, this, &FilterViewModel::update);
    // The signal tells of later changes only, so the filters already in force are read here.
    update();
}

template<class Change>
void FilterViewModel::change(Change change)
{
    // Inside this method, change is the function that was passed in. It works on a copy, and the
    // state gets the result in one step.
    GalleryFilter filter = m_state.filter();
    change(filter);
    m_state.setFilter(filter);
}

void FilterViewModel::update()
{
    m_active.clear();
    // clear is copied, as the action outlives the loop's entry. It is applied to the filter in
    // force when the action runs.
    for (const ActiveFilter &active : activeFilters(m_state.filter()))
        m_active.append({.title = active.label, .action = [this, clear = active.clear] { change(clear); }});
    Q_EMIT changed();
}

QList<FilterChips> FilterViewModel::rows()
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

QStringList FilterViewModel::selections() const
{
    QStringList selections;
    // The values follow the order of filterRows(), as rows() does, so that both lists and the
    // index given to choose() agree.
    for (const FilterRow &row : filterRows())
        selections.append(row.value(m_state.filter()));
    return selections;
}

void FilterViewModel::choose(int row, const QString &value)
{
    change([&](GalleryFilter &filter) { filterRows().at(row).choose(filter, value); });
}

bool FilterViewModel::favoritesOnly() const
{
    return m_state.filter().favoritesOnly;
}

void FilterViewModel::setFavoritesOnly(bool only)
{
    change([&](GalleryFilter &filter) { filter.favoritesOnly = only; });
}

void FilterViewModel::reset()
{
    m_state.clearFilters();
}

void FilterViewModel::clearAll()
{
    reset();
    m_state.setMode({WorkspaceMode::gallery});
}

void FilterViewModel::setCreditsKnown(bool known)
{
    if (std::exchange(m_creditsKnown, known) != known)
        Q_EMIT changed();
}

QString FilterViewModel::titleOf(GallerySort sort) const
{
    // Just the two orders by cost change their names; the others keep their label.
    if (m_creditsKnown || (sort != GallerySort::costHigh && sort != GallerySort::costLow))
        return label(sort);
    return sort == GallerySort::costHigh ? u"Highest Cost"_s : u"Lowest Cost"_s;
}

QString FilterViewModel::sortTitle() const
{
    return titleOf(m_state.filter().sort);
}

bool FilterViewModel::isSorted() const
{
    return m_state.filter().sort != GallerySort::newest;
}

QList<Choice> FilterViewModel::sorts()
{
    QList<Choice> sorts;
    for (std::size_t i = 0; i < rawValues<GallerySort>.size(); ++i) {
        // The index serves as the value, so GallerySort has to count up from 0 without gaps.
        const auto sort = GallerySort(i);
        sorts.append({.title = titleOf(sort),
            .action = [this, sort] { m_state.chooseSort(sort); },
            .selected = sort == m_state.filter().sort});
    }
    return sorts;
}
