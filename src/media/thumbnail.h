#pragma once

#include "base/error.h"
#include "model/enums.h"

#include <QByteArray>
#include <QString>

#include <stop_token>

// Draws the small JPEG that stands for a media file: the picture, the first frame of a clip or the waveform of a sound, within
// 700 by 700 pixels. What can be seen through lies on a checkerboard. The call waits for another process, so it belongs on a
// worker. It throws PeloraError, or Cancelled after a stop.
QByteArray thumbnail(const QString &source, MediaType type, std::stop_token stop = {});
// Whether such a failure lies in the file's contents, so that another try would end the same way.
bool isUndrawable(const PeloraError &error);
// How pelora-media says so.
inline constexpr QLatin1String nothingDrawn("Thumbnail could not be created.");
