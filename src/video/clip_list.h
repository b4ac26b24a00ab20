#pragma once

#include "gallery/item_list.h"

// The library's clips for a sound to be laid under: first those from the sound's own place, and each group newest first.
class ClipList : public ItemList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that lays a sound under a clip.")

public:
    enum Role { AssetID = Qt::UserRole, Name, Place, Thumbnail, Chosen };

    ClipList(const LibraryStore &store, const GalleryModel &items, const QUuid &soundID);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    const QUuid &chosen() const { return m_chosen; }
    void choose(const QUuid &clipID);

protected:
    std::vector<int> found() const override;

private:
    const LibraryStore &m_store;
    const QUuid m_soundID;
    QUuid m_chosen;
};
