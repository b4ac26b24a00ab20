#pragma once

#include <QObject>

#include <coroutine>

// Waits for one signal: `co_await nextSignal(this, &Secrets::loaded)`. The coroutine goes on from the event loop, once, however
// often the signal has come by then, and never when the sender has been deleted. QCoro's own way to wait for a signal runs on
// freed memory when it comes twice.
template<class Sender, class Signal>
auto nextSignal(Sender *sender, Signal signal)
{
    struct Waiting : std::suspend_always {
        Sender *sender;
        Signal signal;

        void await_suspend(std::coroutine_handle<> waiting) const
        {
            const auto resumeLater = [home = sender, waiting] {
                QMetaObject::invokeMethod(
                    home, [waiting] { waiting.resume(); }, Qt::QueuedConnection);
            };
            QObject::connect(sender, signal, sender, resumeLater, Qt::SingleShotConnection);
        }
    };
    return Waiting{{}, sender, signal};
}
