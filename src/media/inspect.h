#pragma once

#include "model/media_metadata.h"

#include <stop_token>

// Reads from a media file's headers what it is. The call waits for another process, so it belongs on a worker. It throws
// PeloraError, or Cancelled after a stop.
MediaMetadata inspect(const QString &path, std::stop_token stop = {});
