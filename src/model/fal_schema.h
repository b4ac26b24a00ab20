#pragma once

#include "model/fal_model.h"

// Reads what a model takes and returns from the OpenAPI document that its provider publishes.
namespace FalSchema {

// The document comes from outside and may hold anything. Throws PeloraError for a model that can't be used.
FalModel model(
    const QString &id, const QString &name, const QString &category, const QString &summary, const QJsonObject &openAPI);

} // namespace FalSchema
