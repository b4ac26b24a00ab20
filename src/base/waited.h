#pragma once

#include <QCoroTask>

#include <exception>
#include <optional>

// Runs the event loop until a task ends, and gives its result or throws its error. QCoro::waitFor() waits forever for a task
// that throws. For tests, and for workers that use an object of their own: the window must not wait like this.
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
