#pragma once

#include "base/error.h"

#include <QCoreApplication>
#include <QCoroTask>
#include <QTimer>

#include <concepts>
#include <exception>
#include <optional>

// Runs the event loop until a task ends, and gives its result or throws its error. QCoro::waitFor() waits forever for a task
// that throws.
template<class Result>
Result waited(QCoro::Task<Result> task)
{
    std::exception_ptr error;
    const auto guard = [](QCoro::Task<Result> guarded, std::exception_ptr *error) -> QCoro::Task<std::optional<Result>> {
        try {
            co_return co_await guarded;
        } catch (...) {
            *error = std::current_exception();
        }
        co_return std::nullopt;
    };
    std::optional<Result> result = QCoro::waitFor(guard(std::move(task), &error));
    if (error)
        std::rethrow_exception(error);
    return *result;
}

inline void waited(QCoro::Task<> task)
{
    const auto guard = [](QCoro::Task<> guarded) -> QCoro::Task<bool> {
        co_await guarded;
        co_return true;
    };
    waited(guard(std::move(task)));
}

// What a task, or a call, fails with; empty when it doesn't.
template<class Result>
QString failureOf(QCoro::Task<Result> task)
{
    try {
        waited(std::move(task));
        return {};
    } catch (const PeloraError &error) {
        return error.message();
    }
}

template<std::invocable Call>
QString failureOf(Call call)
{
    try {
        call();
        return {};
    } catch (const PeloraError &error) {
        return error.message();
    }
}

// Runs the event loop until this holds.
template<class Condition>
void runUntil(Condition holds)
{
    QTimer waking; // for what other threads bring about
    waking.start(2);
    while (!holds())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}
