#pragma once

#include <QElapsedTimer>
#include <QEvent>
#include <QThread>

#include <ctime>
#include <functional>
#include <limits>
#include <vector>

// The best of several times, in milliseconds. `before` gets things ready each time, and doesn't count.
inline double measure(
    const std::function<void()> &work, const std::function<void()> &before = [] {})
{
    double best = std::numeric_limits<double>::infinity();
    for (int i = 0; i < 7; ++i) {
        before();
        QElapsedTimer time;
        time.start();
        work();
        best = std::min(best, double(time.nsecsElapsed()) / 1e6);
    }
    return best;
}

// For how many milliseconds this thread has worked. Others may keep the computer busy meanwhile.
inline double threadTime()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// An application that measures how long each event keeps the main thread.
template<class Application>
class Timed : public Application {
public:
    using Application::Application;

    bool notify(QObject *receiver, QEvent *event) override
    {
        if (QThread::currentThread() != this->thread()) // workers may have events of their own
            return Application::notify(receiver, event);
        const double start = threadTime();
        ++m_depth;
        const bool done = Application::notify(receiver, event);
        if (--m_depth == 0) // others count in the event that they come from
            times.push_back(threadTime() - start);
        return done;
    }

    std::vector<double> times; // in milliseconds

private:
    int m_depth = 0;
};
