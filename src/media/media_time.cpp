#include "media/media_time.h"

#include <algorithm>
#include <cmath>

constexpr qint64 ticksPerSecond = MediaTime::period::den;

// Rounds halves away from zero.
static qint64 nearestQuotient(__int128 dividend, qint64 divisor)
{
    return qint64((dividend + (dividend < 0 ? -divisor : divisor) / 2) / divisor);
}

MediaTime mediaTime(double seconds)
{
    constexpr double year = 365.0 * 24 * 3600;
    return MediaTime(std::isnan(seconds) ? 0 : std::llround(std::clamp(seconds, -year, year) * ticksPerSecond));
}

MediaTime mediaTime(qint64 count, int perSecond)
{
    return MediaTime(nearestQuotient(__int128(count) * ticksPerSecond, perSecond));
}

qint64 wholeCount(MediaTime time, int perSecond)
{
    // At an unusual rate, the time of a count was rounded to a tick, and must still give that count.
    return qint64((__int128(time.count()) * 2 + 1) * perSecond / (2 * ticksPerSecond));
}

qint64 nearestCount(MediaTime time, int perSecond)
{
    return nearestQuotient(__int128(time.count()) * perSecond, ticksPerSecond);
}
