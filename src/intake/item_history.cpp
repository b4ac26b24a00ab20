/*
 * Turns an asset's generation records into copies that stand alone, with their large columns
 * filled in through library.read().
 */
#include "intake/item_history.h"

#include "base/json.h"
#include "model/request.h"
#include "store/lookups.h"

QList<Generation> generationsOf(const Library &library, const Asset &asset)
{
    QList<Generation> generations;
    for (const Generation *generation : library.tables().generationIndex.of(asset.id)) {
        // Only the first record in index order takes the request rebuilt from the asset; the
        // others, or a first one without it, keep their stored recipe.
        const auto recipe = generations.isEmpty() ? request(library, asset) : std::nullopt;
        Generation whole = *generation;
        whole.parametersJSON = library.read(generation, &Generation::parametersJSON);
        whole.recipeData = recipe ? std::optional(encodeJson(*recipe)) : library.read(generation, &Generation::recipeData);
        generations.append(whole);
    }
    return generations;
}
