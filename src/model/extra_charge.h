#pragma once

#include "base/date.h"
#include "base/fields.h"

#include <QString>
#include <QUuid>

#include <optional>

// Something paid that has no item in the library: a result that isn't saved yet, one deleted for good, a language model's answer.
struct ExtraCharge {
    QUuid id = QUuid::createUuid(); // the charge for a result that isn't saved yet has its job's id
    Date date = Date::now();
    QString title;
    QString detail; // what the request was about
    QString model;
    QString provider;
    std::optional<QUuid> projectID; // none for the Inbox
    std::optional<QUuid> assetID;
    std::optional<QString> mediaType; // none for a language model
    std::optional<double> usd;
    std::optional<double> credits;
    QString basis; // as in GenerationCost
    QString note;
    bool operator==(const ExtraCharge &) const = default;
};
template<>
inline constexpr auto describe<ExtraCharge> = table("ExtraCharge", field("id", &ExtraCharge::id),
    field("date", &ExtraCharge::date), field("title", &ExtraCharge::title), field("detail", &ExtraCharge::detail),
    field("model", &ExtraCharge::model), field("provider", &ExtraCharge::provider), field("projectID", &ExtraCharge::projectID),
    field("assetID", &ExtraCharge::assetID), field("mediaType", &ExtraCharge::mediaType), field("usd", &ExtraCharge::usd),
    field("credits", &ExtraCharge::credits), field("basis", &ExtraCharge::basis), field("note", &ExtraCharge::note));
