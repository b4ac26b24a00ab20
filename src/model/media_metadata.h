#pragma once

#include "model/enums.h"

#include <QString>

#include <optional>

// What inspecting a media file tells.
struct MediaMetadata {
    MediaType type = MediaType::image;
    qint64 width = 0; // the size as it is displayed; 0 where there is no picture
    qint64 height = 0;
    std::optional<double> duration; // in seconds
    qint64 fileSize = 0;
    QString mimeType = u"application/octet-stream"_s;
    bool operator==(const MediaMetadata &) const = default;
};
