#include "comparison/compared_asset.h"

#include "model/spend.h"
#include "providers/fal_catalog.h"
#include "store/generation_lookups.h"
#include "store/lookups.h"

ComparedAsset::ComparedAsset(const Shell &shell, const Asset &asset, bool ownKeyAllowed)
    : title(u"Imported media"_s)
    , url(::url(shell.store.requireLibrary(), asset))
    , thumbnail(thumbnailURL(shell.store.requireLibrary(), asset))
    , type(rawText(asset.type()))
    , favorite(asset.favorite)
    , rating(int(asset.rating.value_or(0)))
    , prompt(asset.filename())
{
    if (asset.width > 0 && asset.height > 0) {
        pixels = u"%1 × %2"_s.arg(asset.width).arg(asset.height);
        shape = double(asset.width) / double(asset.height);
    }
    status = label(fromRawText<AssetStatus>(asset.statusRaw).value_or(AssetStatus::draft));

    const Generation *generation = shell.store.tables().generationIndex.first(asset.id);
    if (!generation)
        return;
    generated = true;
    const GenerationDetails details = detailsOf(shell.store, generation);
    title = details.shot.value_or(shell.catalog.displayName(generation->model));
    prompt = generation->prompt;
    payer = generation->isImported() ? generation->provider : generation->paidWith(ownKeyAllowed);
    cost = generation->costDisplay(ownKeyAllowed);
    costNote = details.costRecord ? Spend::note(details.costRecord->note) : u"No cost information was recorded."_s;
}
