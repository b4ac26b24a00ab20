/*
 * Keeps what is known of one media file in a plain record, together with a table that gives each
 * member its name. Kind and source are held as raw text and turned into enums when they are asked
 * for. The helper at the end tests an asset for being live and of one kind.
 */
#pragma once

#include "base/date.h"
#include "base/fields.h"
#include "model/enums.h"
#include "model/media_metadata.h"
#include "model/trash.h"

#include <QString>
#include <QUuid>

#include <optional>

// One media file of the library.
struct Asset {
    QUuid id;
    std::optional<QUuid> projectID; // none for an item in the Inbox
    QString mediaType;              // read through type()
    QString localFilePath;          // below the workspace
    std::optional<QString> thumbnailFilePath;
    QString originalFilename;
    Date createdAt;
    std::optional<Date> importedAt;
    qint64 width = 0;
    qint64 height = 0;
    std::optional<double> duration; // in seconds; none for a picture
    qint64 fileSize = 0;
    QString mimeType;
    bool favorite = false;
    std::optional<qint64> rating;
    std::optional<QString> notes;
    std::optional<Date> deletedAt; // set while the item is in the Trash
    // Raw text like the two other such members, with "draft" for an asset that nobody has given a
    // status.
    QString statusRaw = u"draft"_s;
    QString sourceTypeRaw = u""_s;   // read through sourceType()
    std::optional<QString> checksum; // SHA-256 in lower-case hexadecimal

    // Leaves the id null and the sizes 0, so whoever makes an asset this way has to fill them in.
    Asset() = default;
    Asset(std::optional<QUuid> projectID, MediaType type, const QString &path, const QString &originalFilename,
        const MediaMetadata &metadata);

    MediaType type() const { return typeOf(mediaType); }
    // Static, so that raw text can be read where there is no Asset at hand.
    static MediaType typeOf(const QString &mediaType);
    AssetSourceType sourceType() const;
    QString filename() const;
};
// A new member needs an entry here, or code that goes by the table won't know of it. The names are
// written out as text, so renaming a member doesn't change them. Only statusRaw and sourceTypeRaw
// are marked Missing::Default; both have an initial value in the struct.
template<>
inline constexpr auto describe<Asset> = table("Asset", field("id", &Asset::id), field("projectID", &Asset::projectID),
    field("mediaType", &Asset::mediaType), field("localFilePath", &Asset::localFilePath),
    field("thumbnailFilePath", &Asset::thumbnailFilePath), field("originalFilename", &Asset::originalFilename),
    field("createdAt", &Asset::createdAt), field("importedAt", &Asset::importedAt), field("width", &Asset::width),
    field("height", &Asset::height), field("duration", &Asset::duration), field("fileSize", &Asset::fileSize),
    field("mimeType", &Asset::mimeType), field("favorite", &Asset::favorite), field("rating", &Asset::rating),
    field("notes", &Asset::notes), field("deletedAt", &Asset::deletedAt), field("statusRaw", &Asset::statusRaw, Missing::Default),
    field("sourceTypeRaw", &Asset::sourceTypeRaw, Missing::Default), field("checksum", &Asset::checksum));

inline bool isLive(const Asset *asset, MediaType type)
{
    // The order matters: type() is asked only of an asset that has passed the first test.
    return isLive(asset) && asset->type() == type;
}
