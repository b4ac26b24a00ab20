#pragma once

#include <QImage>
#include <QList>

#include <stop_token>

// How loud a sound, or the sound of a clip, is over its first ten minutes.
namespace Waveform {

// The peaks of equal stretches of time, the loudest 1; fewer than `count` for a sound of fewer samples.
// Waits for another process, so it belongs on a worker. Throws PeloraError where there is nothing to draw, or Cancelled after a
// stop.
QList<float> levels(const QString &path, int count, std::stop_token stop = {});

// Levels as upright bars.
QImage picture(const QList<float> &levels, QSize size);

} // namespace Waveform
