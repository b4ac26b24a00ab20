#include "app/own_key_test.h"
#include "jobs/job_record.h"

#include <QClipboard>
#include <QGuiApplication>

namespace {

// The provider keeps jobs running until a test lets them finish.
class JobCardsWindow : public OwnKeyTest<> {
protected:
    JobCardsWindow()
    {
        session.window()->resize(1360, 880);
        session.root().inspector()->setVisible(false);
        provider.hold(true);
    }

    QUuid generate(const QString &prompt, int count = 1)
    {
        return jobs.orders().enqueueRequests({{.prompt = prompt, .count = count}}, std::nullopt).first();
    }
    QUuid fail(const QString &prompt)
    {
        provider.refuse(QueueProvider::Step::Submit, "Not this one");
        const QUuid id = generate(prompt);
        hand().item(u'“' + prompt + u'”');
        EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
        provider.refuse(QueueProvider::Step::Submit, {});
        return id;
    }
    static QString card(const char *state, int output = 1) { return u"FLUX.1 Schnell, output %1, %2"_s.arg(output).arg(state); }
    const GenerationJob &job(const QUuid &id) const { return *services.store.tables().jobs.record(id); }
    void doubleClick(const QString &name) const
    {
        const QQuickItem &button = hand().item(name);
        QTest::mouseDClick(session.window(), Qt::LeftButton, {}, button.mapToScene(button.boundingRect().center()).toPoint());
    }

    Jobs &jobs = *session.root().jobs();
};

} // namespace

TEST_F(JobCardsWindow, ResultsTakeThePlacesOfTheirCards)
{
    generate("A fox", 2);
    hand().item(card("generating", 2));
    hand().item("Generating…");
    hand().item("FLUX.1 Schnell");
    EXPECT_FALSE(hand().shows("Import Media…"));
    provider.hold(false);
    EXPECT_TRUE(vanishes(card("generating")));
    hand().item("A fox");
    EXPECT_EQ(session.root().gallery()->items().count(), 2);
}

TEST_F(JobCardsWindow, ADoubleClickCancelsOneJob)
{
    const QUuid older = generate("A fox");
    const QUuid newer = generate("A whale");
    hand().item("A fox");
    const QQuickItem &button = *hand().item("A whale").parentItem();
    const QPoint corner = button.mapToScene({button.width() - 19, 19}).toPoint();
    // The other card has moved under the pointer by the time of the second click.
    QTest::mousePress(session.window(), Qt::LeftButton, {}, corner);
    QTest::mouseRelease(session.window(), Qt::LeftButton, {}, corner);
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval; // which it adds to keep clicks apart
    ASSERT_TRUE(vanishes("A whale"));
    QTest::mouseClick(session.window(), Qt::LeftButton, {}, corner);
    EXPECT_EQ(job(newer).status, JobStatus::cancelled);
    EXPECT_TRUE(job(older).isActive());

    hand().click("Cancel generation");
    hand().item("Import Media…");
}

TEST_F(JobCardsWindow, AFailedCardExplainsItselfAndIsRetried)
{
    const QUuid id = fail("A <b>fox</b>");
    hand().item(card("failed"));
    hand().item("Provider error 422: Not this one");
    hand().click("Show what went wrong");
    hand().item("A request that fails before the model runs is not billed by fal.ai.");
    hand().click("Copy Details");
    EXPECT_TRUE(QGuiApplication::clipboard()->text().contains(uuidText(id)));
    hand().click("Show what went wrong");
    ASSERT_TRUE(vanishes("This generation did not finish"));

    const Date beforeRetry = Date::now();
    doubleClick("Retry");
    hand().item("Generating…");
    EXPECT_GE(jobs.clock().started(job(id)), beforeRetry);
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(JobCardsWindow, AFailedCardIsDismissedByItsCrossOrItsDetails)
{
    const QUuid id = fail("A fox");
    hand().click("Dismiss failed generation");
    EXPECT_EQ(job(id).detail, "Dismissed");
    fail("A whale");
    hand().click("Show what went wrong");
    hand().click("Dismiss");
    hand().item("Import Media…");
    EXPECT_TRUE(vanishes("This generation did not finish"));
}

TEST_F(JobCardsWindow, TheKeyboardDoesAllThatTheMouseDoes)
{
    const QUuid first = fail("First");
    const QUuid second = fail("Second");
    const QUuid third = fail("Third");
    hand().click("“Third”");
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Right);
    hand().key(Qt::Key_Delete);
    EXPECT_EQ(job(first).detail, "Dismissed");
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Delete, {}, {}, true);
    QCoreApplication::sendEvent(session.window(), &held);

    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Space);
    hand().item("Second"); // in its details
    hand().key(Qt::Key_Escape);
    ASSERT_TRUE(vanishes("This generation did not finish"));

    hand().key(Qt::Key_Left);
    hand().key(Qt::Key_Return);
    hand().item("Generating…");
    hand().key(Qt::Key_Return);
    hand().item("Cancel Generation"); // the job at full size
    hand().key(Qt::Key_Escape);
    hand().item("Generating…");
    hand().key(Qt::Key_Delete);
    EXPECT_TRUE(job(third).isActive());
    hand().key(Qt::Key_Tab);
    hand().key(Qt::Key_Space);
    EXPECT_EQ(job(third).status, JobStatus::cancelled);
    EXPECT_EQ(job(second).status, JobStatus::failed);
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(JobCardsWindow, ACardOutOfSightStandsStill)
{
    generate("A fox");
    hand().item("Generating…");
    EXPECT_FALSE(runningAnimations(*session.window()).isEmpty());
    // They push it to just below the window's edge, where the grid still keeps its tile.
    for (int i = 0; i < 20; ++i)
        addItem();
    EXPECT_TRUE(soon([&] { return runningAnimations(*session.window()).isEmpty(); }));

    hand().click("20.png");
    for (int line = 0; line < 4; ++line)
        hand().key(Qt::Key_Down);
    hand().item("Generating…");
}
