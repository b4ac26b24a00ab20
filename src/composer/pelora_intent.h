#pragma once

#include "model/enums.h"

#include <QString>

#include <optional>
#include <variant>

// What the user asks for in the prompt bar, however it was read. An intent holds texts and values, never records.
namespace Intent {

struct GenerateMedia {
    QString prompt;              // without a leading command verb and count
    std::optional<qint64> count; // outputs for each model; none: as many as the composer says
    bool usesSelection = false;  // the selected images become the request's references
    RelationshipType relationship = RelationshipType::referenceFor;
    bool operator==(const GenerateMedia &) const = default;
};
struct SearchAssets {
    QString query;
    bool operator==(const SearchAssets &) const = default;
};
// What is absent restricts nothing.
struct FilterAssets {
    std::optional<QString> query;
    std::optional<QString> model; // a part of the model's id
    std::optional<AssetStatus> status;
    std::optional<MediaType> media;
    std::optional<QString> orientation; // "portrait", "landscape" or "square"
    bool favorites = false;
    std::optional<qint64> days;
    bool generatedLastWeek = false;
    bool compound = false; // read by the gateway, which may set several at once
    bool operator==(const FilterAssets &) const = default;
};
struct MoveAssets {
    QString project; // its name
    bool operator==(const MoveAssets &) const = default;
};
struct FavoriteAssets {
    bool favorite = true;
    bool operator==(const FavoriteAssets &) const = default;
};
struct SetAssetStatus {
    AssetStatus status = AssetStatus::draft;
    bool operator==(const SetAssetStatus &) const = default;
};
struct CreateProject {
    QString name;
    bool operator==(const CreateProject &) const = default;
};
struct CompareAssets {
    bool operator==(const CompareAssets &) const = default;
};
struct ShowLineage {
    bool operator==(const ShowLineage &) const = default;
};
struct ShowGallery {
    bool operator==(const ShowGallery &) const = default;
};
// Asks for what can't be done, and the text says so.
struct Unsupported {
    QString message;
    bool operator==(const Unsupported &) const = default;
};
// No command that is known here; the text says what to try.
struct Unknown {
    QString message;
    bool operator==(const Unknown &) const = default;
};

} // namespace Intent

using PeloraIntent = std::variant<Intent::GenerateMedia, Intent::SearchAssets, Intent::FilterAssets, Intent::MoveAssets,
    Intent::FavoriteAssets, Intent::SetAssetStatus, Intent::CreateProject, Intent::CompareAssets, Intent::ShowLineage,
    Intent::ShowGallery, Intent::Unsupported, Intent::Unknown>;

QString label(const PeloraIntent &intent); // the caption of the action: "Find media"
