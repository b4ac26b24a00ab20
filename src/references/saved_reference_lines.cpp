/*
 * Replaces the lines of the list while telling views as little as possible, and calls `m_describe`
 * only when a view asks for the items of a line.
 */
#include "references/saved_reference_lines.h"

#include <algorithm>

// Lines come and go only at the end, so that a view uses those it has for whatever stands in their places now.
void SavedReferenceLines::set(const QList<Line> &lines, Records records)
{
    // The length of the common beginning, taken before `m_lines` is overwritten. From 5 lines to 7
    // with the first 2 alike, rows 5 and 6 are inserted and rows 2 to 4 reported as changed.
    const auto same = int(std::mismatch(m_lines.cbegin(), m_lines.cend(), lines.cbegin(), lines.cend()).first - m_lines.cbegin());
    const int before = rowCount();
    const auto now = int(lines.size());
    if (now < before) {
        beginRemoveRows({}, now, before - 1);
        m_lines = lines;
        endRemoveRows();
    } else if (now > before) {
        beginInsertRows({}, before, now - 1);
        m_lines = lines;
        endInsertRows();
    } else {
        m_lines = lines;
    }
    // Rows beyond `end` were just inserted or removed, so views know of them already.
    if (const int first = records == Records::changed ? 0 : same, end = std::min(before, now); first < end)
        Q_EMIT dataChanged(index(first), index(end - 1));
}

QVariant SavedReferenceLines::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Line &line = m_lines[index.row()];
    switch (role) {
    case Heading:
        return line.heading;
    case Count:
        return line.count;
    case Items: {
        QList<SavedReferenceItem> items;
        for (const QUuid &id : line.ids)
            items.append(m_describe(id));
        return QVariant::fromValue(items);
    }
    }
    return {};
}
