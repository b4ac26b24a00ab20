#pragma once

#include <QImage>
#include <QList>

#include <stop_token>

// How loud a sound, or the sound of a clip, is over its time.
namespace Waveform {

// Returns the peaks of `count` equal stretches of time, the loudest being 1; a sound of fewer samples has fewer peaks.
// The call waits for another process, so it belongs on a worker. It throws PeloraError where there is nothing to draw, or
// Cancelled after a stop.
QList<float> levels(const QString &path, int count, std::stop_token stop = {});

// The loudest moment of any channel, in decibels: 0 for a full sound, -180 for none at all. For workers, too. A sound that can't
// be read to its end throws PeloraError: the rest may be loud.
float peakDecibels(const QString &path, std::stop_token stop = {});

// Draws levels as upright bars.
QImage picture(const QList<float> &levels, QSize size);

} // namespace Waveform
