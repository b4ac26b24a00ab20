#pragma once

#include "base/fields.h"

#include <QMap>
#include <QString>

#include <optional>

struct FalModel;
struct GenerationRequest;

// What the gateway takes for one output of a model, in credits.
struct CreditPrice {
    qint64 credits = 0;
    std::optional<QString> per; // "second", "character" or "byte"; anything else is a flat price
    std::optional<double> rate; // for each of these
    std::optional<bool> upTo;   // a ceiling: it is held, and what was used is settled later
    // By option and its value, in the place of the rate, or of a flat price: {"resolution": {"480p": 5, "1080p": 20}}
    std::optional<QMap<QString, QMap<QString, double>>> rates;
    bool operator==(const CreditPrice &) const = default;

    QString label() const;      // "4 credits", "from 5 credits / s"
    QString soundLabel() const; // for models that make sounds: "4 credits", "1.5 credits / 1,000 chars", "2.4 credits / min"
    // Of the whole request, at least 1. `model` is null when unknown.
    qint64 estimate(const GenerationRequest &request, const FalModel *model) const;
};
template<>
inline constexpr auto describe<CreditPrice> = table("CreditPrice", field("credits", &CreditPrice::credits),
    field("per", &CreditPrice::per), field("rate", &CreditPrice::rate), field("upTo", &CreditPrice::upTo),
    field("rates", &CreditPrice::rates));
