#pragma once

#include "media/picture.h"
#include "media/timeline.h"

#include <QFuture>

#include <stop_token>

// What the application asks of the engine, which runs in pelora-media. The futures fail with PeloraError, or with Cancelled after
// a stop. An output file is made or overwritten, so it belongs in a private work folder; a failure or a stop removes it.
namespace Engine {

// A file that has neither pictures nor sound is no failure; one that can't be read is. The facts are remembered until the file
// changes, so asking again opens nothing.
QFuture<MediaFacts> probe(const QString &file, std::stop_token stop = {});

// Writes an MP4 clip with H.264 pictures, and with AAC sound if the timeline has any.
QFuture<void> renderClip(const Timeline &timeline, const QString &output, std::stop_token stop = {});

// Writes an M4A sound that lasts until the last piece's end(), at the highest rate of the files. Where a file ends before its
// piece does, the fade-out ends with the file, and no fade takes more than half of what the file gives.
QFuture<void> renderSound(const QList<SoundPiece> &pieces, const QString &output, std::stop_token stop = {});

// Writes a clip's first or last frame as an upright PNG picture of full size. A clip that breaks off well before its end has no
// last frame.
QFuture<void> captureFrame(const QString &clip, ClipFrame frame, const QString &output, std::stop_token stop = {});

// Writes what a mask leaves of a picture, as a see-through PNG of the picture's full size. The mask, of any size, is white where
// the picture stays.
QFuture<void> cutOut(const QString &picture, const QString &mask, const QString &output, std::stop_token stop = {});

// Writes a picture upright in another format, scaled down until no side is longer than `longestSide`. Only its pixels and colours
// pass, and nothing that the file says of them. Animations and files of several pages are refused.
QFuture<void> convertPicture(
    const QString &picture, PictureFormat format, int longestSide, const QString &output, std::stop_token stop = {});

// Lays what a model made of a picture into the original, as a PNG of full size. The areas are shares of the upright original, and
// outside them every byte of it stays; `piece` is what the model got, in pixels, if that wasn't all of it.
QFuture<void> confine(const QString &original, const QString &result, const QList<QRectF> &areas, QRect piece,
    const QString &output, std::stop_token stop = {});

} // namespace Engine
