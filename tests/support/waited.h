#pragma once

#include "base/error.h"
#include "base/waited.h"

#include <QCoreApplication>
#include <QTest>
#include <QTimer>

#include <concepts>

// How many milliseconds a test waits for what must come. Only one that fails spends them; ctest ends it after 300'000.
inline constexpr int patience = 100'000;

// Whether this holds before long, also on a busy computer.
template<class Condition>
bool soon(Condition holds)
{
    return QTest::qWaitFor(holds, patience);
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
