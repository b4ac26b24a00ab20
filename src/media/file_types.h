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
QStringList mediaExtensions(); // lists every known extension, in small letters
