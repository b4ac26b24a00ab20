/*
 * Times one action in a running window: the action itself first, then event passes until a
 * condition holds and for 300 ms more, of which the longest is kept.
 */
#pragma once

#include "measure.h"

#include <QCoreApplication>
#include <QThread>

#include <algorithm>

// Runs the window until the condition holds.
inline void follow(const char *what, const std::function<void()> &begin, const std::function<bool()> &holds)
{
    QElapsedTimer time;
    time.start();
    double before = threadTime();
    begin();
    const double beginning = threadTime() - before;
    double longest = 0;
    const auto turn = [&] {
        before = threadTime();
        QCoreApplication::processEvents();
        longest = std::max(longest, threadTime() - before);
        QThread::usleep(200);
    };
    // The condition is asked before the first pass, so it may already hold; one that never does
    // keeps this loop running.
    while (!holds())
        turn();
    const qint64 done = time.elapsed();
    while (time.elapsed() < done + 300) // in which it is drawn
        turn();
    printf("%-34s %4lld ms, in which the main thread worked for %.1f ms at once, and then for %.1f ms at most without a break\n",
        what, done, beginning, longest);
}
