#pragma once

#include "base/error.h"

#include <QCoroFuture>
#include <QCoroTask>
#include <QFuture>
#include <QPromise>
#include <QThreadPool>
#include <QtConcurrentRun>

#include <chrono>
#include <stop_token>
#include <type_traits>

// A future that ends after the duration, or with Cancelled as soon as a stop is requested.
QFuture<void> pause(std::chrono::milliseconds duration, std::stop_token stop = {});

// Runs a function of values on a worker; what it returns or throws arrives where the future is awaited. What people wait for must
// not queue behind long work: give it a pool of its own.
template<class Function>
auto onWorker(Function function, QThreadPool *pool = QThreadPool::globalInstance())
{
    using Result = std::invoke_result_t<Function>;
    // QtConcurrent itself would wrap what is thrown into an exception of another type.
    return QtConcurrent::run(pool, [function = std::move(function)](QPromise<Result> &promise) mutable {
        try {
            if constexpr (std::is_void_v<Result>)
                function();
            else
                promise.addResult(function());
        } catch (...) {
            promise.setException(std::current_exception());
        }
    });
}

// Throws Cancelled once a stop has been requested; long loops call it in every round.
inline void throwIfStopped(const std::stop_token &stop)
{
    if (stop.stop_requested())
        throw Cancelled();
}
