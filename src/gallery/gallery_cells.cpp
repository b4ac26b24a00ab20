/*
 * Puts the cards of jobs among the gallery's items, as one list of cells. merge() works out where
 * the cards stand, and the lookups below it convert between cells, item rows and job slots. Around
 * a change, beginChange() notes what the persistent indexes point to, and endChange() merges again
 * and points them to the new places. Cells without a card get their data from the items.
 */
#include "gallery/gallery_cells.h"

#include <algorithm>

GalleryCells::GalleryCells(const GalleryModel &items, LibraryStore &store, WorkspaceState &state)
    : m_items(items)
    , m_state(state)
    , m_jobs(store, state)
{
    // However many steps the items take, the cards find their places once, at the end.
    connect(&items, &GalleryModel::rowsAboutToBeInserted, this, &GalleryCells::beginChange);
    connect(&items, &GalleryModel::rowsAboutToBeRemoved, this, &GalleryCells::beginChange);
    connect(&items, &GalleryModel::rowsAboutToBeMoved, this, &GalleryCells::beginChange);
    connect(&items, &GalleryModel::modelAboutToBeReset, this, &GalleryCells::beginChange);
    connect(&items, &GalleryModel::shownChanged, this, &GalleryCells::endChange);
    connect(&m_jobs, &GalleryJobs::changed, this, &GalleryCells::endChange);
    connect(&items, &GalleryModel::dataChanged, this,
        [this](const QModelIndex &first, const QModelIndex &last, const QList<int> &roles) {
            // During a change the rows no longer fit the places in m_cards. The edit is
            // remembered, and endChange() announces it for the whole list.
            if (m_held)
                m_itemsEdited = true;
            else
                Q_EMIT dataChanged(index(cellOfRow(first.row())), index(cellOfRow(last.row())), roles);
        });
    connect(&state, &WorkspaceState::selectionChanged, this, [this] {
        if (m_state.inspectedID())
            setFocusedCard({});
    });
    merge();
}

void GalleryCells::beginChange()
{
    // Only the first notice counts. By the next one the items may have moved, and the old places
    // would lead to wrong rows.
    if (m_held)
        return;
    // Comes before the indexes are read, since views may create persistent ones in answer to this
    // signal.
    Q_EMIT layoutAboutToBeChanged();
    m_held.emplace();
    for (const QModelIndex &cell : persistentIndexList()) {
        const std::optional<JobSlot> slot = slotAt(cell.row());
        m_held->push_back({cell, slot, slot ? QModelIndex() : m_items.index(rowAt(cell.row()))});
    }
}

void GalleryCells::endChange()
{
    // The jobs give no notice beforehand, so their changes are first held here. That still works,
    // because m_cards has the old places until merge().
    beginChange();
    merge();
    QModelIndexList before, after;
    for (const Held &held : *m_held) {
        before.append(held.cell);
        // A card that is gone has cell -1, for which index() is invalid, so its persistent index
        // lapses.
        after.append(index(held.slot ? cellOf(*held.slot) : cellOfRow(held.item.row())));
    }
    m_held.reset();
    changePersistentIndexList(before, after);
    Q_EMIT layoutChanged();
    if (std::exchange(m_itemsEdited, false) && count() > 0)
        Q_EMIT dataChanged(index(0), index(count() - 1));
}

// In any order of the items, a card stands before the first that isn't newer than its job.
void GalleryCells::merge()
{
    m_itemCount = m_items.count();
    m_cards.clear();
    int row = 0;
    for (const GalleryJobs::Card &card : m_jobs.cards()) {
        // The row never goes back, which keeps the cards sorted for the searches below. With items
        // created at 9, 7 and 4 and cards at 8 and 5, the first card has 1 item before it and gets
        // cell 1; the second has 2 items and a card before it and gets cell 3.
        while (row < m_itemCount && m_items.at(row).createdAt > card.createdAt)
            ++row;
        m_cards.push_back({card.slot, row + int(m_cards.size()), row});
    }
}

std::optional<JobSlot> GalleryCells::slotAt(int cell) const
{
    const auto card = std::ranges::lower_bound(m_cards, cell, {}, &Card::cell);
    return card != m_cards.end() && card->cell == cell ? std::optional(card->slot) : std::nullopt;
}

int GalleryCells::rowAt(int cell) const
{
    // Meant for cells without a card: the cards before it are subtracted. In the example above,
    // cell 4 is row 4 - 2 = 2.
    return cell - int(std::ranges::lower_bound(m_cards, cell, {}, &Card::cell) - m_cards.begin());
}

int GalleryCells::cellOfRow(int row) const
{
    // upper_bound also counts a card with exactly this many items before it, since that card
    // stands ahead of the item. Row 1 of the example becomes cell 1 + 1 = 2.
    return row + int(std::ranges::upper_bound(m_cards, row, {}, &Card::itemsBefore) - m_cards.begin());
}

int GalleryCells::cellOf(const JobSlot &slot) const
{
    const auto card = std::ranges::find(m_cards, slot, &Card::slot);
    return card == m_cards.end() ? -1 : card->cell;
}

void GalleryCells::focusCard(const std::optional<JobSlot> &slot)
{
    // With nothing inspected, selectionChanged doesn't take the focus from the card.
    m_state.select({}, std::nullopt);
    setFocusedCard(slot);
}

void GalleryCells::setFocusedCard(const std::optional<JobSlot> &slot)
{
    if (std::exchange(m_focusedCard, slot) == slot)
        return;
    if (count() > 0)
        Q_EMIT dataChanged(index(0), index(count() - 1), {Focused});
    Q_EMIT focusedCardChanged();
}

std::optional<JobSlot> GalleryCells::focusedJobSlot() const
{
    // A focused card may have left the list while m_focusedCard still names it, so its place is
    // checked too.
    return m_state.mode().isGallery() && m_focusedCard && cellOf(*m_focusedCard) >= 0 ? m_focusedCard : std::nullopt;
}

int GalleryCells::focusedCell() const
{
    return m_focusedCard ? cellOf(*m_focusedCard) : cellOfRow(m_items.focusedRow());
}

QVariant GalleryCells::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const std::optional<JobSlot> slot = slotAt(index.row());
    if (!slot)
        return m_items.data(m_items.index(rowAt(index.row())), role);
    switch (role) {
    case IsCard:
        return true;
    case JobID:
        return slot->jobID;
    case OutputIndex:
        return slot->index;
    case Focused:
        return slot == m_focusedCard;
    }
    return {};
}

QHash<int, QByteArray> GalleryCells::roleNames() const
{
    QHash<int, QByteArray> names = m_items.roleNames();
    // insert() replaces names under the same number, so these roles must not share one with a
    // different role of the items.
    names.insert({{IsCard, "isCard"}, {JobID, "jobID"}, {OutputIndex, "outputIndex"}, {Focused, "focused"}});
    return names;
}
