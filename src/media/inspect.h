#pragma once

#include "model/media_metadata.h"

#include <stop_token>

// What a media file is, from its headers. Throws PeloraError or FileError.
MediaMetadata inspect(const QString &path, std::stop_token stop = {});
