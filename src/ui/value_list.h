#pragma once

#include <QAbstractListModel>

#include <algorithm>

// A list of values for QML, which reads each as `row`. A view keeps its place when the values change: rows that stay keep their
// items. Two values stand for the same row when their `id` is the same.
template<class Value>
class ValueList : public QAbstractListModel {
public:
    using QAbstractListModel::QAbstractListModel;

    const QList<Value> &values() const { return m_values; }

    void set(const QList<Value> &values)
    {
        const auto isSame = [](const Value &a, const Value &b) { return a.id == b.id; };
        const auto head =
            int(std::mismatch(m_values.begin(), m_values.end(), values.begin(), values.end(), isSame).first - m_values.begin());
        const auto tail = std::mismatch(m_values.rbegin(), m_values.rend() - head, values.rbegin(), values.rend() - head, isSame);
        const auto endBefore = int(m_values.rend() - tail.first);
        const auto end = int(values.rend() - tail.second);
        // Neighbours that change places keep their items, and the keyboard stays with the row that the user moves.
        if (end - head == 2 && endBefore == end && isSame(m_values[head], values[head + 1])
            && isSame(m_values[head + 1], values[head])) {
            beginMoveRows({}, head + 1, head + 1, {}, head);
            m_values.swapItemsAt(head, head + 1);
            endMoveRows();
            return update(values);
        }
        if (head < endBefore) {
            beginRemoveRows({}, head, endBefore - 1);
            m_values.remove(head, endBefore - head);
            endRemoveRows();
        }
        if (head < end) {
            beginInsertRows({}, head, end - 1);
            m_values = m_values.mid(0, head) + values.mid(head, end - head) + m_values.mid(head);
            endInsertRows();
        }
        update(values);
    }

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_values.size()); }
    QVariant data(const QModelIndex &index, int) const override
    {
        return checkIndex(index, CheckIndexOption::IndexIsValid) ? QVariant::fromValue(m_values[index.row()]) : QVariant();
    }
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "row"}}; }

private:
    void update(const QList<Value> &values)
    {
        for (int i = 0; i < values.size(); ++i) {
            if (m_values[i] != values[i]) {
                m_values[i] = values[i];
                Q_EMIT dataChanged(index(i), index(i));
            }
        }
    }

    QList<Value> m_values;
};
