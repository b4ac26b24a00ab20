#pragma once

#include "media/uploads.h"
#include "model/enums.h"
#include "model/media_metadata.h"

#include <tuple>

// What pelora-media does with foreign files. The application asks for it through inspect.h, thumbnail.h, waveform.h and
// uploads.h.
namespace Operations {

MediaMetadata inspect(const QString &path);
QByteArray thumbnail(const QString &source, MediaType type);
bool isSeeThrough(const QString &path);
QList<float> levels(const QString &path, int count);

PreparedReference picture(const QString &path, qint64 limit);
PreparedReference sound(const QString &path, qint64 limit);
PreparedReference clip(const QString &path, qint64 limit);
QByteArray soundTrack(const QString &clip);

inline constexpr auto all = std::make_tuple(inspect, thumbnail, isSeeThrough, levels, picture, sound, clip, soundTrack);

} // namespace Operations

QDataStream &operator<<(QDataStream &stream, const MediaMetadata &metadata);
QDataStream &operator>>(QDataStream &stream, MediaMetadata &metadata);
QDataStream &operator<<(QDataStream &stream, const PreparedReference &reference);
QDataStream &operator>>(QDataStream &stream, PreparedReference &reference);
