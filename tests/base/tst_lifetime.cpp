#include "base/lifetime.h"
#include "support/waited.h"

#include <gtest/gtest.h>

struct Worker {
    QCoro::Task<> work(QFuture<int> awaited, QStringList &log)
    {
        const auto end = m_whileAlive.atEnd([&log] { log += u"tidied up"_s; });
        try {
            const int result = co_await m_whileAlive(awaited);
            log += QString::number(result);
        } catch (const std::exception &error) {
            log += QString::fromUtf8(error.what());
        }
    }

    Lifetime m_whileAlive;
};

TEST(Lifetime, NothingOfAGoneObjectGoesOn)
{
    for (const bool fails : {false, true}) {
        for (const bool isGone : {false, true}) {
            SCOPED_TRACE(testing::Message() << "fails " << fails << ", is gone " << isGone);
            QPromise<int> promise;
            promise.start();
            auto worker = std::make_unique<Worker>();
            QStringList log;
            QCoro::Task<> task = worker->work(promise.future(), log);
            if (isGone)
                worker.reset();
            if (fails)
                promise.setException(std::make_exception_ptr(PeloraError(u"no"_s)));
            else
                promise.addResult(7);
            promise.finish();

            if (isGone) {
                EXPECT_THROW(waited(std::move(task)), Lifetime::Gone);
                EXPECT_EQ(log, QStringList());
            } else {
                waited(std::move(task));
                EXPECT_EQ(log, QStringList({fails ? u"no"_s : u"7"_s, u"tidied up"_s}));
            }
        }
    }
}

TEST(Lifetime, NobodyIsToldThatAnObjectIsGone)
{
    EXPECT_EQ(messageOf(std::make_exception_ptr(Lifetime::Gone())), QString());
}
