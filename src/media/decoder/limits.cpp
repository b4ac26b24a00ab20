#include "media/decoder/limits.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>

static void setProcessorLimit(rlim_t seconds)
{
    rlimit limit;
    getrlimit(RLIMIT_CPU, &limit);
    limit.rlim_cur = std::min(seconds, limit.rlim_max);
    setrlimit(RLIMIT_CPU, &limit);
}

void stillWorking()
{
    constexpr unsigned patience = 300; // seconds
    alarm(patience);
}

void limitProcessorTime()
{
    constexpr rlim_t most = 15; // seconds; a PNG of 200 megapixels takes a quarter of it
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    setProcessorLimit(rlim_t(used.ru_utime.tv_sec + used.ru_stime.tv_sec) + most);
}

void liftLimits()
{
    alarm(0);
    setProcessorLimit(RLIM_INFINITY);
}
