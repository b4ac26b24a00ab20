#pragma once

#include "model/enums.h"

#include <QStringList>

#include <optional>

// What a file name's extension says of a file, in any letter case.
struct FileType {
    MediaType kind;
    QString mimeType;
};
std::optional<FileType> fileType(const QString &extension);
// Lists every known extension, or those of one kind, in small letters.
QStringList mediaExtensions(std::optional<MediaType> kind = {});
