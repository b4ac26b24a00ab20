#pragma once

#include "model/fal_model.h"

// Reads what a model takes and returns from the OpenAPI document that its provider publishes.
namespace FalSchema {

// The model that a document describes, which comes from outside and may hold anything. Throws PeloraError for an unusable model.
FalModel model(
    const QString &id, const QString &name, const QString &category, const QString &summary, const QJsonObject &openAPI);

} // namespace FalSchema
