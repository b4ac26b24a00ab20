#include "video/clip_list.h"

#include "store/lookups.h"

#include <algorithm>

ClipList::ClipList(const LibraryStore &store, const GalleryModel &items, const QUuid &soundID)
    : ItemList(items)
    , m_store(store)
    , m_soundID(soundID)
{
    refresh();
}

std::vector<int> ClipList::found() const
{
    const GalleryRows &rows = this->rows();
    const std::vector<bool> isClip = rows.names().where([](const QString &type) { return type == rawText(MediaType::video); });
    std::vector<int> clips;
    std::ranges::copy_if(rows.newestFirst(), std::back_inserter(clips),
        [&](int index) { return isClip[rows[index].mediaType] && !rows[index].trashed; });
    if (const int sound = rows.find(m_soundID); sound >= 0)
        std::ranges::stable_partition(clips, [&](int index) { return rows[index].projectID == rows[sound].projectID; });
    return clips;
}

void ClipList::choose(const QUuid &clipID)
{
    m_chosen = clipID;
    updateAll({Chosen});
}

QVariant ClipList::data(const QModelIndex &index, int role) const
{
    const Asset *clip = at(index);
    if (!clip)
        return {};
    const Project *project = clip->projectID ? m_store.tables().projects.record(*clip->projectID) : nullptr;
    switch (role) {
    case AssetID:
        return clip->id;
    case Name:
        return clip->filename();
    case Place:
        return project ? project->name : u"Inbox"_s;
    case Thumbnail:
        return thumbnailURL(m_store.requireLibrary(), *clip);
    case Chosen:
        return clip->id == m_chosen;
    }
    return {};
}

QHash<int, QByteArray> ClipList::roleNames() const
{
    return {{AssetID, "assetID"}, {Name, "name"}, {Place, "place"}, {Thumbnail, "thumbnail"}, {Chosen, "chosen"}};
}
