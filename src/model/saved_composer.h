#pragma once

#include "model/request.h"

#include <QStringList>

// What the composer holds of a prompt that isn't sent yet.
struct SavedComposer {
    QString text;
    QByteArray request;         // a GenerationRequest's JSON
    QStringList selectedModels; // sorted
    std::optional<QUuid> projectID;
    QString seedText;
    QList<PromptImprovement> improvements;
    std::optional<QUuid> markupAssetID; // the image on which the request's marks were drawn
    bool operator==(const SavedComposer &) const = default;
};
template<>
inline constexpr auto describe<SavedComposer> = table("SavedComposer", field("text", &SavedComposer::text),
    field("request", &SavedComposer::request), field("selectedModels", &SavedComposer::selectedModels),
    field("projectID", &SavedComposer::projectID), field("seedText", &SavedComposer::seedText),
    field("improvements", &SavedComposer::improvements), field("markupAssetID", &SavedComposer::markupAssetID));
