#pragma once

#include "base/task.h"

#include <QScopeGuard>

#include <memory>

// For an object whose coroutines may still wait when it ends, as the application quits:
//
//   const QString state = co_await m_whileAlive(gateway.creditState(id));
//
// If the object is gone by then, that throws Gone instead. It is no std::exception, so it passes every handler on its way out.
class Lifetime {
public:
    struct Gone { };

    template<template<class> class Awaited, class Result>
    QCoro::Task<Result> operator()(Awaited<Result> awaited) const
    {
        return guarded(m_alive, std::move(awaited));
    }
    // A guard that calls the function when it goes out of scope, unless the object is gone by then.
    template<class Function>
    auto atEnd(Function function) const
    {
        return qScopeGuard([alive = witness(), function = std::move(function)] {
            if (!alive.expired())
                function();
        });
    }
    std::weak_ptr<void> witness() const { return m_alive; } // for callbacks: it expires with the object

private:
    template<template<class> class Awaited, class Result>
    static QCoro::Task<Result> guarded(std::weak_ptr<void> alive, Awaited<Result> awaited)
    {
        try {
            if constexpr (std::is_void_v<Result>) {
                co_await awaited;
                if (!alive.expired())
                    co_return;
            } else {
                Result result = co_await awaited;
                if (!alive.expired())
                    co_return result;
            }
        } catch (...) {
            if (!alive.expired())
                throw;
        }
        throw Gone();
    }

    const std::shared_ptr<void> m_alive = std::make_shared<int>();
};
