#pragma once

#include <sys/resource.h>

#include <algorithm>

// Keeps the system from writing this process's memory to a file when it crashes: people attach such files to reports, and it
// holds their key and token in plain text. A limit of 0 would not hold where a program collects the dumps. To get one all the
// same, raise the limit of the running process with `prlimit`.
inline void preventCoreDumps()
{
    rlimit limit{};
    getrlimit(RLIMIT_CORE, &limit);
    limit.rlim_cur = std::min<rlim_t>(limit.rlim_max, 1);
    setrlimit(RLIMIT_CORE, &limit);
}
