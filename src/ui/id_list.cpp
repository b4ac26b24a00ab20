#include "ui/id_list.h"

#include <algorithm>

void IdList::setIds(std::vector<QUuid> ids, bool anew)
{
    if (anew || m_ids.empty()) {
        beginResetModel();
        m_ids = std::move(ids);
        endResetModel();
        return;
    }
    const auto head = std::ranges::mismatch(m_ids, ids).in1 - m_ids.begin();
    const auto tail = std::mismatch(m_ids.rbegin(), m_ids.rend() - head, ids.rbegin(), ids.rend() - head);
    const auto endBefore = m_ids.rend() - tail.first, end = ids.rend() - tail.second;
    if (head < endBefore) {
        beginRemoveRows({}, int(head), int(endBefore) - 1);
        m_ids.erase(m_ids.begin() + head, m_ids.begin() + endBefore);
        endRemoveRows();
    }
    if (head < end) {
        beginInsertRows({}, int(head), int(end) - 1);
        m_ids = std::move(ids);
        endInsertRows();
    }
}

void IdList::refreshRows()
{
    if (!m_ids.empty())
        Q_EMIT dataChanged(index(0), index(rowCount() - 1));
}
