#pragma once

#include "gallery/item_list.h"

// The library's items outside the Trash, newest first, for ticking a few of them. The list of those that are ticked belongs to
// whoever shows the chooser, and may hold items that aren't listed here.
class MediaChooserModel : public ItemList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Views get theirs from C++.")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString tickedCount READ tickedCount NOTIFY tickedChanged) // "3/8"
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY searchChanged)
    Q_PROPERTY(bool listing READ isListing WRITE setListing NOTIFY listingChanged) // each showing begins without a search

public:
    enum Role { AssetID = Qt::UserRole, Name, MediaType, Thumbnail, Ticked };
    struct Options {
        QString title;
        int limit = 8;
        bool imagesOnly = false;
    };

    MediaChooserModel(const LibraryStore &store, const GalleryModel &items, const Options &options);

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

Q_SIGNALS:
    void tickedChanged();
    void tickedByUser(const QList<QUuid> &assetIDs); // the list as it should be from now on
    void searchChanged();
    void listingChanged();

protected:
    std::vector<int> found() const override;

private:
    const LibraryStore &m_store;
    const Options m_options;
    QList<QUuid> m_ticked;
    QString m_search;
    bool m_listing = false;
};
