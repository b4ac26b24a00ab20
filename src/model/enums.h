#pragma once

#include "base/fields.h"

#include <QString>

#include <array>

// Records store these enums as texts; a text that no value has reads as absent.

enum class MediaType { image, video, audio };
enum class AssetStatus { draft, shortlist, approved, final, rejected };
enum class AssetSourceType { generated, imported, clipboard };
enum class RelationshipType {
    generatedFrom,
    variationOf,
    editedFrom,
    imageToVideo,
    upscaledFrom,
    referenceFor,
    frameOf,
    copiedFrom,
    joinedFrom,
    trimmedFrom,
    soundFrom
};

template<>
inline constexpr auto rawValues<MediaType> = std::to_array<const char *>({"image", "video", "audio"});
template<>
inline constexpr auto rawValues<AssetStatus> = std::to_array<const char *>(
    {"draft", "shortlist", "approved", "final", "rejected"});
template<>
inline constexpr auto rawValues<AssetSourceType> = std::to_array<const char *>({"generated", "imported", "clipboard"});
template<>
inline constexpr auto rawValues<RelationshipType> = std::to_array<const char *>({"generatedFrom", "variationOf", "editedFrom",
    "imageToVideo", "upscaledFrom", "referenceFor", "frameOf", "copiedFrom", "joinedFrom", "trimmedFrom", "soundFrom"});

QString nounOf(MediaType type); // "image", "clip" or "sound"

QString label(AssetStatus status); // "Shortlist"
// How a lineage link is shown.
QString label(RelationshipType type);
