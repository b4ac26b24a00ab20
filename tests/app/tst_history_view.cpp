#include "app/window_test.h"
#include "jobs/job_record.h"
#include "support/queue_provider.h"
#include "support/stand_ins.h"

namespace {

struct Remote {
    QueueProvider provider;
};

class HistoryWindow : protected Remote, public WindowTest {
protected:
    HistoryWindow()
        : WindowTest(standIns(provider.hosts(), {}))
    {
        waited(session.root().payment()->billing().keysReady());
        session.window()->resize(1360, 880);
        services.state.setInspectorVisible(false);
        services.state.setMode({WorkspaceMode::activity});
    }
};

} // namespace

TEST_F(HistoryWindow, ADoubleClickOnCancelOrdersNothingAgain)
{
    provider.hold(true);
    const QUuid id = session.root().jobs()->orders().enqueueRequests({{.prompt = "A fox"}}, std::nullopt).first();
    EXPECT_TRUE(QTest::qWaitFor([&] { return provider.jobs().size() == 1; }, 60'000));
    hand().doubleClick("Cancel", [&] { hand().item("Retry"); });
    EXPECT_EQ(services.store.tables().jobs.record(id)->status, JobStatus::cancelled);
}
