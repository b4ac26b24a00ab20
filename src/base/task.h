#pragma once

#include "base/error.h"

#include <QCoroFuture>
#include <QCoroTask>
#include <QFuture>
#include <QThreadPool>
#include <QtConcurrentRun>

#include <chrono>
#include <stop_token>

// Ends after the duration, or with Cancelled as soon as a stop is requested.
QFuture<void> pause(std::chrono::milliseconds duration, std::stop_token stop = {});

// Runs a function of values on a worker; what it returns or throws arrives where the future is awaited.
template<class Function>
auto onWorker(Function &&function)
{
    return QtConcurrent::run(std::forward<Function>(function));
}

// For loops that a stop may end.
inline void throwIfStopped(const std::stop_token &stop)
{
    if (stop.stop_requested())
        throw Cancelled();
}
