#include "comparison/contact_sheet_cells.h"

#include <algorithm>

void ContactSheetCells::setCells(const QList<Cell> &cells)
{
    if (cells == m_cells)
        return;
    const auto slotOf = [](const Cell &cell) -> const ComparisonSlot & { return cell.slot; };
    const bool rearranged = !std::ranges::equal(cells, m_cells, {}, slotOf, slotOf);
    if (rearranged) {
        Q_EMIT layoutAboutToBeChanged();
        const QModelIndexList before = persistentIndexList();
        QModelIndexList after;
        for (const QModelIndex &held : before) {
            const auto cell = std::ranges::find(cells, m_cells[held.row()].slot, slotOf);
            after.append(cell == cells.end() ? QModelIndex() : createIndex(int(cell - cells.begin()), 0));
        }
        m_cells = cells;
        changePersistentIndexList(before, after);
        Q_EMIT layoutChanged();
    }
    m_cells = cells;
    if (!cells.isEmpty())
        Q_EMIT dataChanged(index(0), index(rowCount() - 1));
}

QVariant ContactSheetCells::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Cell &cell = m_cells[index.row()];
    switch (role) {
    case IsCard:
        return cell.slot.assetID.isNull();
    case JobID:
        return cell.slot.jobID;
    case OutputIndex:
        return cell.slot.outputIndex;
    case AssetID:
        return cell.slot.assetID;
    case Compared:
        return QVariant::fromValue(cell.asset);
    case Selected:
        return cell.selected;
    case Playing:
        return cell.playing;
    }
    return {};
}

QHash<int, QByteArray> ContactSheetCells::roleNames() const
{
    return {{IsCard, "isCard"}, {JobID, "jobID"}, {OutputIndex, "outputIndex"}, {AssetID, "assetID"}, {Compared, "asset"},
        {Selected, "selected"}, {Playing, "playing"}};
}
