/*
 * Takes a snapshot of one library item for QML from the store's tables, so a later change of the
 * item needs a new call.
 */
#include "shell/media_item.h"

#include "providers/fal_catalog.h"
#include "store/lookups.h"
#include "store/sound_lookups.h"

MediaItem MediaItem::of(const Shell &shell, const QUuid &id)
{
    const LibraryStore &store = shell.store;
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
    // Only a sound with a generation gets a caption: its part's title, or the prompt if that is
    // empty. An imported one has no model to name in the detail.
    if (const Generation *generation = store.tables().generationIndex.first(id);
        generation && asset->type() == MediaType::audio) {
        const QString part = partTitle(store.tables(), *asset);
        item.caption = part.isEmpty() ? generation->prompt : part;
        if (!generation->isImported())
            item.detail = shell.catalog.displayName(generation->model);
    }
    return item;
}
