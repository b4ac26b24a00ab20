#pragma once

#include "model/fal_model.h"
#include "model/request.h"

// One model on one way of paying: what the composer selects, and a comparison runs side by side.
struct ComparisonModel {
    ProviderID provider = ProviderID::fal;
    ModelOption model;
    bool operator==(const ComparisonModel &) const = default;

    QString id() const { return rawText(provider) + u':' + model.id; }
};
