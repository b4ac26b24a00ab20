#include "store/generation_lookups.h"

#include "providers/fal_catalog.h"
#include "store/library_store.h"

GenerationDetails detailsOf(const LibraryStore &store, const Generation *generation)
{
    QString parameters;
    try {
        if (generation)
            parameters = store.requireLibrary().read(generation, &Generation::parametersJSON);
    } catch (const PeloraError &) {
        // The record itself still tells the prompt and the model.
    }
    return GenerationDetails(parameters, generation ? generation->prompt : QString());
}

QString sourceOf(const Asset &asset, const Generation *generation, const FalCatalog &catalog)
{
    if (generation)
        return catalog.displayName(generation->model);
    return asset.sourceType() == AssetSourceType::generated ? u"Made on this computer"_s : u"Imported"_s;
}
