#include "gallery/item_list.h"

#include <algorithm>

ItemList::ItemList(const GalleryModel &items)
    : m_items(items)
{
    connect(&items, &GalleryModel::rowsChanged, this, &ItemList::refresh);
}

void ItemList::refresh()
{
    std::vector<int> shown = found();
    if (shown == m_shown)
        return updateAll();
    beginResetModel();
    m_shown = std::move(shown);
    endResetModel();
    focus(std::clamp(m_focusedRow, 0, std::max(rowCount() - 1, 0)));
}

void ItemList::updateAll(const QList<int> &roles)
{
    if (!m_shown.empty())
        Q_EMIT dataChanged(index(0), index(rowCount() - 1), roles);
}

const Asset *ItemList::at(const QModelIndex &index) const
{
    return checkIndex(index, CheckIndexOption::IndexIsValid) ? rows().asset(m_shown[index.row()]) : nullptr;
}

void ItemList::focus(int row)
{
    if (std::exchange(m_focusedRow, row) == row)
        return;
    Q_EMIT focusedRowChanged();
    Q_EMIT sightAsked();
}

void ItemList::focusClicked(const QUuid &id)
{
    const auto item = std::ranges::find(m_shown, rows().find(id));
    if (item == m_shown.end())
        return;
    m_focusedRow = int(item - m_shown.begin());
    Q_EMIT focusedRowChanged();
}

bool ItemList::press(int key, int columns)
{
    const QHash<int, int> steps{{Qt::Key_Left, -1}, {Qt::Key_Right, 1}, {Qt::Key_Up, -columns}, {Qt::Key_Down, columns}};
    const int step = steps.value(key);
    if (const int row = m_focusedRow + step; step != 0 && row >= 0 && row < rowCount())
        focus(row);
    return step != 0;
}
