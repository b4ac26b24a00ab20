#pragma once

#include "model/comparison_model.h"
#include "providers/fal_catalog.h"

// Every model that is offered, in the catalog's order. Who pays is decided when a request is queued.
inline QList<ComparisonModel> allComparisonModels(const FalCatalog &catalog)
{
    QList<ComparisonModel> all;
    for (const FalModel &model : catalog.models())
        all.append({ProviderID::fal, model.option()});
    return all;
}
