#pragma once

#include "model/media_metadata.h"

#include <stop_token>

// What a media file is, from its headers. Waits for another process, so it belongs on a worker. Throws PeloraError, or Cancelled
// after a stop.
MediaMetadata inspect(const QString &path, std::stop_token stop = {});
