/*
 * Lists the library's items for ticking and filters them by trash, media type and file name. Both
 * setSearch and setListing store their value before they refresh, since found reads these members
 * to work out the rows. A click goes another way: tick only proposes a new list through
 * tickedByUser, and m_ticked changes once setTicked is called with it.
 */
#include "gallery/media_chooser_model.h"

#include "base/text.h"
#include "store/lookups.h"

#include <algorithm>

MediaChooserModel::MediaChooserModel(const LibraryStore &store, const GalleryModel &items, const Options &options)
    : ItemList(items)
    , m_store(store)
    , m_options(options)
{
}

QString MediaChooserModel::tickedCount() const
{
    return u"%1/%2"_s.arg(m_ticked.size()).arg(m_options.limit);
}

void MediaChooserModel::setTicked(const QList<QUuid> &assetIDs)
{
    if (std::exchange(m_ticked, assetIDs) == assetIDs)
        return;
    updateAll({Ticked});
    Q_EMIT tickedChanged();
}

void MediaChooserModel::tick(const QUuid &assetID)
{
    focusClicked(assetID);
    QList<QUuid> ticked = m_ticked;
    // removeAll returns 0 for an item that wasn't ticked, so the limit counts only when one is
    // added. With 8 of 8 ticked, a click can still take one away.
    if (ticked.removeAll(assetID) == 0) {
        if (ticked.size() >= m_options.limit)
            return;
        ticked.append(assetID);
    }
    Q_EMIT tickedByUser(ticked);
}

void MediaChooserModel::setSearch(const QString &search)
{
    if (std::exchange(m_search, search) == search)
        return;
    Q_EMIT searchChanged();
    refresh();
    focus(0);
}

void MediaChooserModel::setListing(bool listing)
{
    if (std::exchange(m_listing, listing) == listing)
        return;
    // If the search was empty already, setSearch returns early, so the refresh below is still
    // needed for the new value of m_listing.
    setSearch({});
    refresh();
    focus(0);
    Q_EMIT listingChanged();
}

std::vector<int> MediaChooserModel::found() const
{
    if (!m_listing)
        return {};
    const GalleryRows &rows = this->rows();
    const std::vector<bool> fits = rows.names().where([this](const QString &type) {
        return !m_options.imagesOnly || (type != QLatin1String("video") && type != QLatin1String("audio"));
    });
    // Until the texts are prepared, all start as shown and the search has no effect; afterwards a
    // row has to be marked by its file name first.
    std::vector<bool> isShown(rows.size(), !rows.isPrepared());
    if (rows.isPrepared())
        rows.texts().fileNames.find(folded(m_search).toUtf8(), isShown);
    for (int index = 0; index < rows.size(); ++index)
        isShown[index] = isShown[index] && !rows[index].trashed && fits[rows[index].mediaType];
    std::vector<int> shown;
    std::ranges::copy_if(rows.newestFirst(), std::back_inserter(shown), [&](int index) { return isShown[index]; });
    return shown;
}

QVariant MediaChooserModel::data(const QModelIndex &index, int role) const
{
    const Asset *asset = at(index);
    if (!asset)
        return {};
    switch (role) {
    case AssetID:
        return asset->id;
    case Name:
        return asset->filename();
    case MediaType:
        return asset->mediaType;
    case Thumbnail:
        return thumbnailURL(m_store.requireLibrary(), *asset);
    case Ticked:
        return m_ticked.contains(asset->id);
    }
    return {};
}

QHash<int, QByteArray> MediaChooserModel::roleNames() const
{
    return {{AssetID, "assetID"}, {Name, "name"}, {MediaType, "mediaType"}, {Thumbnail, "thumbnail"}, {Ticked, "ticked"}};
}
