#pragma once

#include "base/fields.h"

#include <QString>

#include <optional>

// What one output cost, and how that is known.
struct GenerationCost {
    double perImageUSD = 0;
    QString basis; // "falUnitPrice", "peloraCredits", "outputOnly"; older libraries hold others
    QString note;  // an explanation that the user reads
    QString pricingDate;
    QString source;
    std::optional<QString> responseUsageJSON;
    std::optional<qint64> responseImageCount;
    std::optional<double> credits; // for one output
    bool operator==(const GenerationCost &) const = default;
};
template<>
inline constexpr auto describe<GenerationCost> = table("GenerationCost", field("perImageUSD", &GenerationCost::perImageUSD),
    field("basis", &GenerationCost::basis), field("note", &GenerationCost::note),
    field("pricingDate", &GenerationCost::pricingDate), field("source", &GenerationCost::source),
    field("responseUsageJSON", &GenerationCost::responseUsageJSON),
    field("responseImageCount", &GenerationCost::responseImageCount), field("credits", &GenerationCost::credits));
