/*
 * Works out from clicks and key steps which items are selected and which one is inspected, and
 * hands the result to WorkspaceState, which holds both. Two ways of counting meet here: rows count
 * the items of the gallery model, while cells also count the cards of jobs, so key steps go from
 * row to cell and back. Returning to the gallery drops what it doesn't show from the selection.
 */
#include "gallery/gallery_selection.h"

#include <algorithm>

GallerySelection::GallerySelection(GalleryCells &cells, WorkspaceState &state)
    : m_cells(cells)
    , m_state(state)
{
    // What was selected elsewhere may be hidden here, by a search say, and nobody expects Delete to reach it.
    connect(&state, &WorkspaceState::modeChanged, this, [this] {
        // The exchange stores the new state and gives back the old one, so this is true only on
        // the way in, and not for a change from one gallery mode to another.
        const bool returns = !std::exchange(m_inGallery, m_state.mode().isGallery()) && m_inGallery;
        if (returns)
            dropHidden();
    });
}

void GallerySelection::select(const QUuid &id, Qt::KeyboardModifiers modifiers)
{
    QSet<QUuid> selection = m_state.selection();
    const bool extend = modifiers & Qt::ShiftModifier;
    if ((modifiers & Qt::ControlModifier) || (extend && selection.contains(id))) {
        if (!selection.remove(id))
            selection.insert(id);
    } else if (const int from = m_gallery.focusedRow(), to = m_gallery.rowOf(id); extend && from >= 0 && to >= 0) {
        // Both ends are included, in either direction: from row 5 a click on row 2 adds 2 to 5.
        // What was selected before stays.
        for (int row = std::min(from, to); row <= std::max(from, to); ++row)
            selection.insert(m_gallery.at(row).id);
    } else {
        selection = {id};
    }
    // If the click took the item out, the first shown item of the rest is inspected, or none.
    m_state.select(selection, selection.contains(id) ? id : firstOf(selection));
}

std::optional<QUuid> GallerySelection::firstOf(const QSet<QUuid> &selection) const
{
    // The count stands for "none found", as no row has it. Hidden items have a negative row and
    // are passed over.
    int first = m_gallery.count();
    for (const QUuid &id : selection) {
        if (const int row = m_gallery.rowOf(id); row >= 0)
            first = std::min(first, row);
    }
    return first < m_gallery.count() ? std::optional(m_gallery.at(first).id) : std::nullopt;
}

void GallerySelection::dropHidden()
{
    QSet<QUuid> shown = m_state.selection();
    shown.removeIf([this](const QUuid &id) { return m_gallery.rowOf(id) < 0; });
    std::optional<QUuid> inspected = m_state.inspectedID();
    if (inspected && !shown.contains(*inspected))
        inspected = firstOf(shown);
    // The state is told only if something really changes.
    if (shown != m_state.selection() || inspected != m_state.inspectedID())
        m_state.select(shown, inspected);
}

void GallerySelection::selectAll()
{
    const QList<QUuid> ids = m_gallery.ids();
    m_state.select({ids.begin(), ids.end()}, m_state.inspectedID());
}

void GallerySelection::step(int offset)
{
    if (m_cells.count() == 0)
        return;
    const int last = m_cells.count() - 1;
    const int from = m_cells.focusedCell();
    int cell = from + offset;
    // Without a start the sum above means nothing and is replaced by an end. A step past an end
    // stays put: of 10 cells, 8 + 4 is too far, so it remains 8.
    if (from < 0)
        cell = offset > 0 ? 0 : last;
    else if (cell < 0 || cell > last)
        cell = from;
    if (const std::optional<JobSlot> slot = m_cells.slotAt(cell))
        m_cells.focusCard(slot);
    else
        m_state.inspect(*m_gallery.asset(m_cells.rowAt(cell)));
}

void GallerySelection::extend(int offset)
{
    const int from = m_gallery.focusedRow();
    if (from < 0)
        return step(offset);
    const int direction = offset > 0 ? 1 : -1;
    int cell = m_cells.cellOfRow(from) + offset;
    while (m_cells.slotAt(cell)) // a card can't be selected
        cell += direction;
    if (cell < 0 || cell >= m_cells.count())
        return;

    const int to = m_cells.rowAt(cell);
    QSet<QUuid> selection = m_state.selection();
    const auto selected = [&](int row) {
        return row >= 0 && row < m_gallery.count() && selection.contains(m_gallery.at(row).id);
    };
    // It is the way back if the target is selected but the item behind the start isn't. With rows
    // 3 to 6 selected and the start at 6, a step of -1 finds 5 selected and 7 not, so 6 is taken
    // out and 5 inspected.
    const bool back = selected(to) && !selected(from - direction);
    for (int row = std::min(from, to); row <= std::max(from, to); ++row) {
        if (!back)
            selection.insert(m_gallery.at(row).id);
        else if (row != to)
            selection.remove(m_gallery.at(row).id);
    }
    m_state.select(selection, m_gallery.at(to).id);
}

int GallerySelection::columns(double width, double tileSize)
{
    constexpr double inset = 14;
    constexpr double spacing = 10;
    // The last tile has no spacing after it, so one is added to the width. A width of 700 and
    // tiles of 150 give 682 / 160, so 4.
    return std::max(1, int((width - 2 * inset + spacing) / (tileSize + spacing)));
}
