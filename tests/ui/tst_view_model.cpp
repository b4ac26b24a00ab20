/*
 * Checks how a view model reports on the work it starts: the error text, the busy state, and what
 * happens when the model goes first. `Model` opens up `attempt` and passes a future to `run`,
 * while `Question` holds the promise behind that future, so the test decides when the coroutine
 * resumes and with what value. A negative value becomes a `PeloraError`, and others land in
 * `answers`.
 */
#include "ui/view_model.h"

#include <QCoroFuture>
#include <QPromise>
#include <QSignalSpy>
#include <QTest>

#include <gtest/gtest.h>

namespace {

// A service's coroutine that ends when the test says so.
QCoro::Task<int> answer(QFuture<int> future)
{
    const int value = co_await future;
    if (value < 0)
        throw PeloraError(u"No answer."_s);
    co_return value;
}

class Model : public ViewModel {
public:
    using ViewModel::attempt;

    void ask(const QFuture<int> &future)
    {
        run(answer(future), [this](int value) { answers << value; });
    }

    QList<int> answers;
};

struct Question {
    QPromise<int> promise;

    Question() { promise.start(); }
    void end(int value)
    {
        promise.addResult(value);
        promise.finish();
        // The waiting coroutine resumes through the event loop, so this lets it run before the
        // test looks at the model.
        QTest::qWait(0);
    }
};

} // namespace

TEST(ViewModel, ShowsTheTextOfAFailureUntilTheNextOperation)
{
    Model model;
    EXPECT_FALSE(model.attempt([] { throw PeloraError(u"Select media to export."_s); }));
    EXPECT_EQ(model.error(), u"Select media to export."_s);
    EXPECT_TRUE(model.attempt([] {}));
    EXPECT_EQ(model.error(), QString());
    EXPECT_FALSE(model.attempt([] { throw Cancelled(); }));
    EXPECT_EQ(model.error(), QString());
    EXPECT_FALSE(model.attempt([] { throw PeloraError(u"“صورة.png” is missing."_s); }));
    EXPECT_FALSE(model.error().isRightToLeft()) << "although it begins with an Arabic name";
}

TEST(ViewModel, IsBusyUntilTheLastCoroutineEnds)
{
    Model model;
    QSignalSpy busy(&model, &ViewModel::busyChanged);
    Question first, second;
    model.ask(first.promise.future());
    model.ask(second.promise.future());
    EXPECT_TRUE(model.busy());
    first.end(7);
    EXPECT_TRUE(model.busy());
    second.end(-1);
    EXPECT_FALSE(model.busy());
    // Busy changes once at the first `ask` and once after the second end; the overlap between them
    // signals nothing.
    EXPECT_EQ(busy.size(), 2);
    EXPECT_EQ(model.answers, QList<int>{7});
    EXPECT_EQ(model.error(), u"No answer."_s);
}

TEST(ViewModel, MayGoWhileItsCoroutineRuns)
{
    Question question;
    auto model = std::make_unique<Model>();
    model->ask(question.promise.future());
    model.reset();
    // Resumes a coroutine whose callback has captured a model that no longer exists.
    question.end(7);
}
