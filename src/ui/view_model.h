#pragma once

#include "base/error.h"

#include <QCoroTask>
#include <QObject>
#include <QPointer>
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
        follow(QPointer<ViewModel>(this), std::move(task), std::move(then));
    }
    void run(QCoro::Task<> task)
    {
        run(std::move(task), [] {});
    }

private:
    template<class T, class Then>
    static QCoro::Task<> follow(QPointer<ViewModel> model, QCoro::Task<T> task, Then then)
    {
        std::exception_ptr error;
        try {
            if constexpr (std::is_void_v<T>) {
                co_await task;
                if (model)
                    then();
            } else {
                T result = co_await task;
                if (model)
                    then(std::move(result));
            }
        } catch (...) {
            error = std::current_exception();
        }
        if (model)
            model->end(error);
    }

    void begin();
    void end(std::exception_ptr error);
    void setError(const QString &text);

    QString m_error;
    int m_running = 0;
};
