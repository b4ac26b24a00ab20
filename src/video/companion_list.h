#pragma once

#include "gallery/item_list.h"

// The library's clips for a sound, or its sounds for a clip, to choose one from: first those from the item's own place, and each
// group newest first.
class CompanionList : public ItemList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Belongs to the sheet that brings a sound and a clip together.")

public:
    enum Role { AssetID = Qt::UserRole, Name, Place, Thumbnail, Chosen, Playing };

    CompanionList(const LibraryStore &store, const GalleryModel &items, MediaType type, const QUuid &itemID);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

    const QUuid &chosen() const { return m_chosen; }
    bool hasChosen() const; // and it is still there
    void choose(const QUuid &id);
    const QUuid &playing() const { return m_playing; }
    void setPlaying(const QUuid &id);

protected:
    std::vector<int> found() const override;

private:
    const LibraryStore &m_store;
    const MediaType m_type;
    const QUuid m_itemID;
    QUuid m_chosen;
    QUuid m_playing;
};
