#include "app/own_key_test.h"
#include "jobs/job_record.h"

namespace {

class HistoryWindow : public OwnKeyTest<> {
protected:
    HistoryWindow()
    {
        session.window()->resize(1360, 880);
        session.root().inspector()->setVisible(false);
        services.state.setMode({WorkspaceMode::activity});
    }
};

} // namespace

TEST_F(HistoryWindow, ADoubleClickOnCancelOrdersNothingAgain)
{
    provider.hold(true);
    const QUuid id = session.root().jobs()->orders().enqueueRequests({{.prompt = "A fox"}}, std::nullopt).first();
    EXPECT_TRUE(soon([&] { return provider.jobs().size() == 1; }));
    hand().doubleClick("Cancel", [&] { hand().item("Retry"); });
    EXPECT_EQ(services.store.tables().jobs.record(id)->status, JobStatus::cancelled);
}

TEST_F(HistoryWindow, ADoubleClickOnAPictureShowsItWhole)
{
    const QUuid id = addItem([](Asset &asset) { asset.width = asset.height = 1024; });
    services.store.requireLibrary().edit([&](Edit &edit) {
        GenerationJob job(std::nullopt, {.prompt = "A fox"});
        job.status = JobStatus::completed;
        edit.insert(job);
        edit.insert(Generation(id, job, {.prompt = "A fox"}, nullptr, 1, {}));
    });
    hand().doubleClick("Show 1.png", [&] { hand().item("1 of 1"); });
    EXPECT_EQ(services.state.mode().id, id);
    const std::function<QQuickItem *(QQuickItem *)> preview = [&](QQuickItem *item) -> QQuickItem * {
        if (item->isVisible() && item->metaObject()->indexOfProperty("zoom") >= 0)
            return item;
        for (QQuickItem *child : item->childItems()) {
            if (QQuickItem *found = preview(child))
                return found;
        }
        return nullptr;
    };
    const QQuickItem *picture = preview(session.window()->contentItem());
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->property("zoom"), 1);
    const QPointF middle = picture->mapToScene(picture->boundingRect().center());
    QTest::mouseDClick(session.window(), Qt::LeftButton, {}, middle.toPoint());
    EXPECT_GT(picture->property("zoom").toReal(), 1);
}

// Nobody sees the button that had the keyboard the last time.
TEST_F(HistoryWindow, GivesTheKeyboardToNoButtonByItself)
{
    services.store.requireLibrary().edit([&](Edit &edit) {
        GenerationJob job(std::nullopt, {.prompt = "A fox"});
        job.status = JobStatus::failed;
        edit.insert(job);
    });
    const std::pair<const char *, std::function<void()>> ways[] = {
        {"a search",
            [&] {
                hand().key(Qt::Key_F, Qt::ControlModifier);
                hand().type("fox");
                hand().key(Qt::Key_Return);
            }},
        {"the sidebar goes",
            [&] {
                hand().click("History");
                hand().click("Hide sidebar");
                EXPECT_TRUE(vanishes("Hide sidebar"));
            }},
        {"another page, and back",
            [&] {
                hand().key(Qt::Key_1, Qt::ControlModifier);
                hand().settles();
                services.state.setMode({WorkspaceMode::activity});
            }},
    };
    for (const auto &[what, happens] : ways) {
        hand().tabTo("Retry");
        happens();
        const QQuickItem &retry = hand().item("Retry");
        hand().settles();
        EXPECT_FALSE(retry.hasActiveFocus()) << what;
        EXPECT_EQ(hand().keyboardFault(), "") << what;
        hand().key(Qt::Key_Return);
        EXPECT_EQ(services.store.tables().jobs.rows().first()->status, JobStatus::failed) << what;
    }
}

TEST_F(HistoryWindow, CopyingAPromptLeavesTheOtherButtonsInTheirPlaces)
{
    services.store.requireLibrary().edit([&](Edit &edit) {
        GenerationJob job(std::nullopt, {.prompt = "A fox"});
        job.status = JobStatus::failed;
        edit.insert(job);
    });
    const qreal before = hand().item("Retry").x();
    hand().click("Copy Prompt");
    hand().item("Copied");
    EXPECT_EQ(hand().item("Retry").x(), before);
}
