#pragma once

#include <QAbstractListModel>
#include <QUuid>

#include <vector>

// A long list whose rows stand for ids. What a row shows is looked up when it comes into sight.
class IdList : public QAbstractListModel {
public:
    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_ids.size()); }
    const std::vector<QUuid> &ids() const { return m_ids; }

protected:
    // A view keeps its place when ids come and go, but not in a list that begins anew.
    void setIds(std::vector<QUuid> ids, bool anew);
    void refreshRows(); // what the rows show may have changed

private:
    std::vector<QUuid> m_ids;
};
