#pragma once

#include "gallery/gallery_query.h"
#include "store/library_store.h"
#include "store/workspace_state.h"

#include <QAbstractListModel>
#include <QPointer>
#include <QTimer>

// The items that the window's filter shows, in its order. Rows come, go and move with every edit; a new filter, or more than 500
// separate changes at once, is one reset. Selection and focus belong to items, not to rows.
class GalleryModel : public QAbstractListModel {
    Q_OBJECT
    Q_PROPERTY(int count READ count NOTIFY shownChanged)
    Q_PROPERTY(int focusedRow READ focusedRow NOTIFY focusedRowChanged)

public:
    // Texts are as a tile shows them, empty where it shows nothing.
    enum Role {
        AssetID = Qt::UserRole,
        Selected,
        Title,
        MediaType,
        Thumbnail,
        Mounted, // the picture is so wide or tall that it is shown whole
        Length,  // how long a clip or sound is
        Favorite,
        Rating,
        Status,
        Source,
        Cost,
        CostLabel, // for those who hear it: of a clip with a laid sound, it is the sound's cost
        Marks      // for those who hear it: what the tile shows beside the title
    };

    GalleryModel(LibraryStore &store, WorkspaceState &state, const FalCatalog &catalog);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    int count() const { return int(m_shown.size()); }
    const AssetRow &at(int row) const { return (*m_rows)[m_shown[row]]; }
    int rowOf(const QUuid &id) const;                                         // returns -1 for an item that isn't shown
    const Asset *asset(int row) const { return m_rows->asset(m_shown[row]); } // null for one that is removed, and leaving
    QString nameOf(const Asset &asset) const; // its prompt, else its camera angle, else its file name
    QList<QUuid> ids() const;
    int focusedRow() const { return m_focusedRow; } // the inspected item's row; -1 if it isn't shown

    void setOwnKeyAllowed(bool allowed); // then costs are told in dollars, too

    const GalleryRows &rows() const { return *m_rows; } // all items, whatever the filter shows
    // Counts in the whole library, whatever the filter shows.
    int activeAssetCount(const QUuid &projectID) const { return m_rows->activeAssetCount(projectID); }

Q_SIGNALS:
    void shownChanged();
    void focusedRowChanged();
    void activeAssetCountsChanged();
    void rowsChanged(); // rows() has other items or values, or has just been prepared for searching

private:
    void open(std::shared_ptr<GalleryRows> rows);
    QCoro::Task<> prepare(std::shared_ptr<GalleryRows> rows);
    void ask();
    void follow(const Changes &changes);
    void refresh(const std::vector<int> &touched = {});
    void reset(std::vector<int> shown);
    void show(const std::vector<int> &shown, const std::vector<int> &touched);
    void removeAllBut(const std::vector<int> &places);
    void move(std::vector<int> rows, const std::vector<int> &shown, const std::vector<int> &places);
    void insert(const std::vector<int> &shown);
    void finish();
    std::vector<int> placesOf(const std::vector<int> &shown) const;
    void updateFocus();

    const LibraryStore &m_store;
    WorkspaceState &m_state;
    const FalCatalog &m_catalog;
    std::shared_ptr<GalleryRows> m_rows;
    std::shared_ptr<GalleryRows> m_openedRows; // the rows of the workspace that is just opening
    std::optional<GalleryQuery> m_query;
    std::vector<int> m_shown;  // for each shown row, its index among the library's rows
    std::vector<int> m_places; // for each of the library's rows, where it is shown, or -1
    int m_focusedRow = -1;
    bool m_ownKeyAllowed = false;
    QTimer m_minute;
    Lifetime m_whileAlive;
};
