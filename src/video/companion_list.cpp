#include "video/companion_list.h"

#include "store/lookups.h"
#include "store/place_lookups.h"
#include "store/sound_lookups.h"

#include <algorithm>

CompanionList::CompanionList(const LibraryStore &store, const GalleryModel &items, MediaType type, const QUuid &itemID)
    : ItemList(items)
    , m_store(store)
    , m_type(type)
    , m_itemID(itemID)
{
    refresh();
}

std::vector<int> CompanionList::found() const
{
    const GalleryRows &rows = this->rows();
    const std::vector<bool> suits = rows.names().where([this](const QString &type) { return type == rawText(m_type); });
    std::vector<int> companions;
    std::ranges::copy_if(rows.newestFirst(), std::back_inserter(companions),
        [&](int index) { return suits[rows[index].mediaType] && !rows[index].trashed; });
    if (const int item = rows.find(m_itemID); item >= 0)
        std::ranges::stable_partition(companions, [&](int index) { return rows[index].projectID == rows[item].projectID; });
    return companions;
}

bool CompanionList::hasChosen() const
{
    return isLive(m_store.tables().assets.record(m_chosen), m_type);
}

void CompanionList::choose(const QUuid &id)
{
    m_chosen = id;
    focusClicked(id);
    updateAll({Chosen});
}

void CompanionList::setPlaying(const QUuid &id)
{
    m_playing = id;
    updateAll({Playing});
}

QVariant CompanionList::data(const QModelIndex &index, int role) const
{
    const Asset *item = at(index);
    if (!item)
        return {};
    switch (role) {
    case AssetID:
        return item->id;
    case Name: {
        const QString part = partTitle(m_store.tables(), *item);
        return part.isEmpty() ? item->filename() : part.simplified();
    }
    case Place:
        return placeName(m_store.tables(), item->projectID);
    case Thumbnail:
        return thumbnailURL(m_store.requireLibrary(), *item);
    case Chosen:
        return item->id == m_chosen;
    case Playing:
        return item->id == m_playing;
    }
    return {};
}

QHash<int, QByteArray> CompanionList::roleNames() const
{
    return {{AssetID, "assetID"}, {Name, "name"}, {Place, "place"}, {Thumbnail, "thumbnail"}, {Chosen, "chosen"},
        {Playing, "playing"}};
}
