#include "base/next_signal.h"

#include <QCoreApplication>
#include <QCoroTask>
#include <QElapsedTimer>

#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

TEST(Task, APauseEndsByItself)
{
    QElapsedTimer clock;
    clock.start();
    QCoro::waitFor([]() -> QCoro::Task<> { co_await pause(30ms); }());
    EXPECT_GE(clock.elapsed(), 29);
}

TEST(Task, NoPauseKeepsTheApplicationFromEnding)
{
    []() -> QCoro::Task<> { co_await pause(0ms); }(); // it still waits when this process ends
}

TEST(Task, AStopRequestEndsAPauseAtOnce)
{
    std::stop_source stop;
    const QFuture<void> later = pause(1h, stop.get_token());
    std::thread([&] { stop.request_stop(); }).join();
    EXPECT_THROW(QFuture<void>(later).waitForFinished(), Cancelled);
    EXPECT_THROW(pause(1h, stop.get_token()).waitForFinished(), Cancelled) << "asked for before it began";
}

TEST(Task, WaitingForAnObjectEndsWithThatObject)
{
    const auto wait = [](QObject *object, QStringList *heard) -> QCoro::Task<> {
        const auto end = qScopeGuard([=] { heard->append(u"end"_s); });
        co_await nextSignal(object, &QObject::objectNameChanged);
        heard->append(u"name"_s);
    };
    QStringList heard;
    QObject named;
    wait(&named, &heard);
    named.setObjectName(u"a"_s);
    named.setObjectName(u"b"_s);
    QCoreApplication::processEvents();
    EXPECT_EQ(heard, QStringList({u"name"_s, u"end"_s}));

    heard.clear();
    auto gone = std::make_unique<QObject>();
    wait(gone.get(), &heard);
    gone.reset();
    EXPECT_EQ(heard, QStringList(u"end"_s));
}

TEST(Task, WhatAWorkerThrowsArrivesAsItIs)
{
    const auto work = []() -> QCoro::Task<QString> {
        const int result = co_await onWorker([] { return 6 * 7; });
        EXPECT_EQ(result, 42);
        try {
            co_await onWorker([] { throw PeloraError(u"The disk is full."_s); });
        } catch (const PeloraError &error) {
            co_return error.message();
        }
        co_return QString();
    };
    EXPECT_EQ(QCoro::waitFor(work()), u"The disk is full."_s);
}
