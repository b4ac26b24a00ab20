/*
 * Describes two links between records, asset to asset and generation to asset, each naming its
 * ends by id alone. The describe tables pair each member with its key by hand, so a new member
 * needs an entry there too.
 */
#pragma once

#include "base/fields.h"
#include "model/enums.h"

#include <QString>
#include <QUuid>

// Lineage: one asset was made from another.
struct AssetRelationship {
    QUuid id;
    QUuid parentAssetID;
    QUuid childAssetID;
    // Held as text, although the constructor takes a RelationshipType.
    QString relationshipType;

    AssetRelationship() = default;
    AssetRelationship(const QUuid &parent, const QUuid &child, RelationshipType type);
};
template<>
inline constexpr auto describe<AssetRelationship> = table("AssetRelationship", field("id", &AssetRelationship::id),
    field("parentAssetID", &AssetRelationship::parentAssetID), field("childAssetID", &AssetRelationship::childAssetID),
    field("relationshipType", &AssetRelationship::relationshipType));

// A generation used an asset as a reference.
struct ReferenceAsset {
    QUuid id;
    QUuid generationID;
    QUuid assetID;
    qint64 position = 0;

    // Leaves the three ids null, as a default QUuid is, until they are filled in.
    ReferenceAsset() = default;
    ReferenceAsset(const QUuid &generationID, const QUuid &assetID, qint64 position);
};
template<>
inline constexpr auto describe<ReferenceAsset> = table("ReferenceAsset", field("id", &ReferenceAsset::id),
    field("generationID", &ReferenceAsset::generationID), field("assetID", &ReferenceAsset::assetID),
    field("position", &ReferenceAsset::position));
