#pragma once

#include "base/json.h"
#include "composer/pelora_intent.h"

// What the gateway has made of a command. Nothing in it is trusted.
struct RemoteAppAction {
    QString action;
    std::optional<QString> query;
    std::optional<QString> model;
    std::optional<QString> status;
    std::optional<QString> media;
    std::optional<QString> orientation;
    std::optional<bool> favorites;
    std::optional<qint64> days;
    std::optional<bool> enabled;
    std::optional<QString> project;
    std::optional<QString> prompt;
    std::optional<qint64> count;
    std::optional<bool> useSelection;
    std::optional<QString> message;

    QString summary() const;     // what the user reads before it is carried out
    PeloraIntent intent() const; // throws PeloraError for whatever isn't exactly as it should be
};
template<>
inline constexpr auto describe<RemoteAppAction> = table("RemoteAppAction", field("action", &RemoteAppAction::action),
    field("query", &RemoteAppAction::query), field("model", &RemoteAppAction::model), field("status", &RemoteAppAction::status),
    field("media", &RemoteAppAction::media), field("orientation", &RemoteAppAction::orientation),
    field("favorites", &RemoteAppAction::favorites), field("days", &RemoteAppAction::days),
    field("enabled", &RemoteAppAction::enabled), field("project", &RemoteAppAction::project),
    field("prompt", &RemoteAppAction::prompt), field("count", &RemoteAppAction::count),
    field("useSelection", &RemoteAppAction::useSelection), field("message", &RemoteAppAction::message));
