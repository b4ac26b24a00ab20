#include "app/project_list.h"

#include <algorithm>

ProjectList::ProjectList(const LibraryStore &store, const GalleryModel &items, Shown shown)
    : m_store(store)
    , m_items(items)
    , m_shown(shown)
{
    connect(&store, &LibraryStore::workspaceChanged, this, &ProjectList::update);
    connect(&store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::projects)
            update();
    });
    connect(&items, &GalleryModel::activeAssetCountsChanged, this, &ProjectList::update);
    update();
}

QList<ProjectList::Entry> ProjectList::read() const
{
    QList<Entry> rows;
    for (const Project *project : m_store.tables().projects.rows()) {
        if (project->archived == (m_shown == Archived))
            rows.append({Place(project->id).text(), project->name, m_items.activeAssetCount(project->id)});
    }
    return rows;
}

// Rows come and go one by one, so that the list stays where the user has scrolled it.
void ProjectList::update()
{
    const QList<Entry> rows = read();
    QSet<QString> locations;
    for (const Entry &row : rows)
        locations.insert(row.location);
    const int countBefore = count();
    for (int i = 0; i < rows.size() || i < m_rows.size();) {
        if (i < m_rows.size() && (i >= rows.size() || !locations.contains(m_rows[i].location))) {
            beginRemoveRows({}, i, i);
            m_rows.removeAt(i);
            endRemoveRows();
            continue;
        }
        if (i == m_rows.size() || m_rows[i].location != rows[i].location) {
            beginInsertRows({}, i, i);
            m_rows.insert(i, rows[i]);
            endInsertRows();
        } else if (m_rows[i] != rows[i]) {
            m_rows[i] = rows[i];
            Q_EMIT dataChanged(index(i), index(i));
        }
        ++i;
    }
    if (count() != countBefore)
        Q_EMIT countChanged();
}

int ProjectList::rowOf(const QString &location) const
{
    const auto row = std::find_if(m_rows.begin(), m_rows.end(), [&](const Entry &each) { return each.location == location; });
    return row == m_rows.end() ? -1 : int(row - m_rows.begin());
}

QVariant ProjectList::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Entry &row = m_rows[index.row()];
    switch (role) {
    case Location:
        return row.location;
    case Name:
    case Qt::DisplayRole:
        return row.name;
    case ItemCount:
        return row.itemCount;
    }
    return {};
}

QHash<int, QByteArray> ProjectList::roleNames() const
{
    return {{Location, "location"}, {Name, "name"}, {ItemCount, "itemCount"}};
}
