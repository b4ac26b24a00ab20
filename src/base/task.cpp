#include "base/task.h"

#include <QCoreApplication>
#include <QTimer>

#include <algorithm>
#include <atomic>
#include <functional>

namespace {

// Ends once: by its timer or by a stop request, whichever comes first, each on a thread of its own.
struct Pause {
    void end(bool stopped)
    {
        if (ended.exchange(true))
            return;
        if (stopped)
            promise.setException(std::make_exception_ptr(Cancelled()));
        promise.finish();
    }

    QPromise<void> promise;
    std::atomic<bool> ended = false;
    std::optional<std::stop_callback<std::function<void()>>> onStop;
};

} // namespace

QFuture<void> pause(std::chrono::milliseconds duration, std::stop_token stop)
{
    const auto pause = std::make_shared<Pause>();
    pause->promise.start();
    // Without a duration it would be an event. An application that ends deletes those under a lock that the promise needs, too.
    duration = std::max(duration, std::chrono::milliseconds(1));
    QTimer::singleShot(duration, QCoreApplication::instance(), [pause] { pause->end(false); });
    pause->onStop.emplace(std::move(stop), [raw = pause.get()] { raw->end(true); });
    return pause->promise.future();
}
