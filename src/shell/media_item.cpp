#include "shell/media_item.h"

#include "store/lookups.h"

MediaItem MediaItem::of(const LibraryStore &store, const QUuid &id)
{
    const Asset *asset = store.tables().assets.record(id);
    if (!asset)
        return {};
    const Library &library = store.requireLibrary();
    MediaItem item;
    item.id = id;
    item.name = asset->filename();
    item.url = ::url(library, *asset);
    item.thumbnail = thumbnailURL(library, *asset);
    item.type = rawText(asset->type());
    item.pixels = QSizeF(qreal(asset->width), qreal(asset->height));
    return item;
}
