#pragma once

#include <ctime>

// Seconds since this computer was started, also those for which it slept. It tells how old something is that is kept in memory:
// the time of day may be set back, and what is old would count as new.
inline double uptime()
{
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}
