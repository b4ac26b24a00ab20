#pragma once

#include "providers/fal_catalog.h"

// For who tells the user why a listed model can't be had.
struct ModelReading {
    std::optional<FalModel> model;
    QString failure; // why there is none
};
QCoro::Task<ModelReading> readModel(FalListing listing, ProviderSession session, std::stop_token stop = {});
