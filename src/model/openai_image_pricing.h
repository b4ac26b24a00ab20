#pragma once

#include "model/generation_cost.h"

#include <optional>

// What pictures have cost with a provider that isn't offered any more.
namespace OpenAIImagePricing {

std::optional<GenerationCost> outputEstimate(const QString &model, const QString &size, const QString &quality);

}
