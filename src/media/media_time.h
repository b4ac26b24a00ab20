#pragma once

#include <QtGlobal>

#include <chrono>

// A place or length in a clip or sound. Its tick divides every usual frame and sample length, and 1/600 s, so sums are exact.
using MediaTime = std::chrono::duration<qint64, std::ratio<1, 705'600'000>>;

// The nearest time. What is no number gives 0, and what is longer than a year gives a year.
MediaTime mediaTime(double seconds);
// The time of `count` frames or samples, of which `perSecond` fill a second: mediaTime(1, 30) is one frame.
MediaTime mediaTime(qint64 count, int perSecond);

inline double secondsOf(MediaTime time)
{
    return std::chrono::duration<double>(time).count();
}

// How many whole frames or samples fit into a time, and the count that is nearest to it.
qint64 wholeCount(MediaTime time, int perSecond);
qint64 nearestCount(MediaTime time, int perSecond);
