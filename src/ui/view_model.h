#pragma once

#include "base/lifetime.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <functional>

// What a view binds to. Here a thrown error becomes the text that the view shows.
class ViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Views get theirs from C++.")
    Q_PROPERTY(QString error READ error NOTIFY errorChanged)
    Q_PROPERTY(bool busy READ busy NOTIFY busyChanged)

public:
    using QObject::QObject;

    QString error() const { return m_error; } // why the last operation failed; empty after a success
    bool busy() const { return m_running > 0; }
    Q_INVOKABLE void dismissError() { setError({}); }

Q_SIGNALS:
    void errorChanged();
    void busyChanged();

protected:
    // Runs the operation, and returns whether it succeeded. What it throws becomes `error`.
    bool attempt(const std::function<void()> &operation);

    // Follows a service's coroutine, busy until it ends. `then` gets its result, unless it failed or this object is gone;
    // so `then` may use `this`.
    template<class T, class Then>
    void run(QCoro::Task<T> task, Then then)
    {
        begin();
        follow(std::move(task), std::move(then));
    }
    void run(QCoro::Task<> task)
    {
        run(std::move(task), [] {});
    }

    Lifetime m_whileAlive; // for the coroutines of every view model

private:
    template<class T, class Then>
    QCoro::Task<> follow(QCoro::Task<T> task, Then then)
    {
        const std::weak_ptr<void> alive = m_whileAlive.witness(); // `then` may close the sheet that this belongs to
        std::exception_ptr error;
        try {
            if constexpr (std::is_void_v<T>) {
                co_await m_whileAlive(std::move(task));
                then();
            } else {
                T result = co_await m_whileAlive(std::move(task));
                then(std::move(result));
            }
        } catch (...) {
            error = std::current_exception();
        }
        if (!alive.expired())
            end(error);
    }

    void begin();
    void end(std::exception_ptr error);
    void setError(const QString &text);

    QString m_error;
    int m_running = 0;
};
