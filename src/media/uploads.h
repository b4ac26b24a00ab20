#pragma once

#include "media/timeline.h"
#include "model/remote_job.h"

#include <QByteArray>

#include <stop_token>

// A reference in a form and size that hosted models accept.
struct PreparedReference {
    QByteArray data;
    QString type; // MIME
    bool operator==(const PreparedReference &) const = default;

    QString extension() const; // some models tell the type by the file's extension
};

// Each of these functions waits for another process, so it belongs on a worker. It throws PeloraError, or Cancelled after a stop.
namespace ProviderHTTP {

// Prepares a sound as MP3 or WAV, a clip as MP4, and anything else as a picture. What can't be made to fit its limit is refused.
PreparedReference prepared(const ReferenceInput &reference, std::stop_token stop = {});

// Whether a sound is short enough for prepared(). This one doesn't wait.
bool canSend(const QString &sound, const MediaFacts &facts);

// Prepares a picture, upright and at most 4096 pixels long, as PNG, or as JPEG where that would be larger than `limit` bytes.
PreparedReference compact(const ReferenceInput &reference, qint64 limit, std::stop_token stop = {});

// Takes the sound of a clip that a model gave back, as M4A.
QByteArray soundTrack(const QString &clip, std::stop_token stop = {});

} // namespace ProviderHTTP
