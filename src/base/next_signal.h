#pragma once

#include "base/lifetime.h"

#include <QObject>

#include <coroutine>

// Waits for one signal: `co_await nextSignal(this, &Secrets::loaded)`. The coroutine goes on from the event loop, once, however
// often the signal has come by then. When the sender is deleted before, it ends with Lifetime::Gone. QCoro's own way to wait for
// a signal runs on freed memory when it comes twice.
template<class Sender, class Signal>
auto nextSignal(Sender *sender, Signal signal)
{
    struct Waiting {
        Sender *sender;
        Signal signal;
        QMetaObject::Connection deletion = {};
        bool isGone = false;

        bool await_ready() const { return false; }
        void await_suspend(std::coroutine_handle<> waiting)
        {
            const auto resume = [this, waiting] {
                QObject::disconnect(deletion);
                waiting.resume();
            };
            const auto resumeLater = [home = sender, resume] { QMetaObject::invokeMethod(home, resume, Qt::QueuedConnection); };
            QObject::connect(sender, signal, sender, resumeLater, Qt::SingleShotConnection);
            deletion = QObject::connect(sender, &QObject::destroyed, [this, waiting] {
                isGone = true;
                waiting.resume();
            });
        }
        void await_resume() const
        {
            if (isGone)
                throw Lifetime::Gone();
        }
    };
    return Waiting{sender, signal};
}
