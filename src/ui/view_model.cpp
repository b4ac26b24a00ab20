/*
 * Turns what operations throw into error text, and counts running coroutines so that `busy` is
 * announced only at the first start and the last end.
 */
#include "ui/view_model.h"

#include "ui/isolated.h"

bool ViewModel::attempt(const std::function<void()> &operation)
{
    setError({});
    try {
        operation();
        return true;
    } catch (...) {
        setError(sentence(messageOf(std::current_exception())));
        return false;
    }
}

void ViewModel::begin()
{
    const bool isFirst = ++m_running == 1; // also for whoever hears that the last error has gone
    setError({});
    if (isFirst)
        Q_EMIT busyChanged();
}

void ViewModel::end(std::exception_ptr error)
{
    // A success leaves the text alone: begin() has cleared it, and another run may have failed
    // since.
    if (error)
        setError(sentence(messageOf(error)));
    if (--m_running == 0)
        Q_EMIT busyChanged();
}

void ViewModel::setError(const QString &text)
{
    if (text == m_error)
        return;
    m_error = text;
    Q_EMIT errorChanged();
}
