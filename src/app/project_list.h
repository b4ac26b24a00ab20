#pragma once

#include "gallery/gallery_model.h"

#include <QtQml/qqmlregistration.h>

// The projects of the open workspace that are archived, or those that aren't; the oldest first.
class ProjectList : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The sidebar has them.")
    Q_PROPERTY(int count READ count NOTIFY countChanged)

public:
    enum Shown { Active, Archived };
    enum Role { Location = Qt::UserRole, Name, ItemCount }; // ItemCount leaves out the Trash

    ProjectList(const LibraryStore &store, const GalleryModel &items, Shown shown);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    int count() const { return int(m_rows.size()); }
    int rowOf(const QString &location) const; // returns -1 for a project that isn't in this list
    const QString &location(int row) const { return m_rows[row].location; }

Q_SIGNALS:
    void countChanged();

private:
    struct Entry {
        QString location; // the project as a place of the window
        QString name;
        int itemCount = 0;
        bool operator==(const Entry &) const = default;
    };
    QList<Entry> read() const;
    void update();

    const LibraryStore &m_store;
    const GalleryModel &m_items;
    const Shown m_shown;
    QList<Entry> m_rows;
};
