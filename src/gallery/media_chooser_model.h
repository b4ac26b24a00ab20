#pragma once

#include "gallery/gallery_model.h"

#include <QtQml/qqmlregistration.h>

// The library's items outside the Trash, newest first, for ticking a few of them. The list of those that are ticked belongs to
// whoever shows the chooser, and may hold items that aren't listed here.
class MediaChooserModel : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Views get theirs from C++.")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString tickedCount READ tickedCount NOTIFY tickedChanged) // "3/8"
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY searchChanged)
    Q_PROPERTY(bool listing READ isListing WRITE setListing NOTIFY listingChanged) // each showing begins without a search
    Q_PROPERTY(int focusedRow READ focusedRow NOTIFY focusedRowChanged)

public:
    enum Role { AssetID = Qt::UserRole, Name, MediaType, Thumbnail, Ticked };
    struct Options {
        QString title;
        int limit = 8;
        bool imagesOnly = false;
    };

    MediaChooserModel(const LibraryStore &store, const GalleryModel &items, const Options &options);

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_shown.size()); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    const QString &title() const { return m_options.title; }
    const QList<QUuid> &ticked() const { return m_ticked; }
    void setTicked(const QList<QUuid> &assetIDs);
    QString tickedCount() const;
    Q_INVOKABLE void tick(const QUuid &assetID); // or takes the tick away; a full list stays as it is

    const QString &search() const { return m_search; } // looked for in the names of files
    void setSearch(const QString &search);
    bool isListing() const { return m_listing; }
    void setListing(bool listing);

    int focusedRow() const { return m_focusedRow; } // the item that the keyboard ticks
    Q_INVOKABLE bool press(int key, int columns);   // false for a key that doesn't move the focus

Q_SIGNALS:
    void tickedChanged();
    void tickedByUser(const QList<QUuid> &assetIDs); // the list as it should be from now on
    void searchChanged();
    void listingChanged();
    void focusedRowChanged();

private:
    void refresh();
    std::vector<int> found() const;
    void focus(int row);

    const LibraryStore &m_store;
    const GalleryModel &m_items;
    const Options m_options;
    QList<QUuid> m_ticked;
    QString m_search;
    bool m_listing = false;
    std::vector<int> m_shown; // indexes among the library's rows
    int m_focusedRow = 0;
};
