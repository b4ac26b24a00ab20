#include "actions/generate_orders.h"
#include "gallery/gallery.h"
#include "jobs/job_record.h"
#include "jobs/studio.h"
#include "markup/marking.h"
#include "store/store_test.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"

#include <QCoroFuture>
#include <QPromise>

namespace {

// A clip whose last frame is there when a test says so.
class GenerateOrdersTest : public testing::Test {
protected:
    GenerateOrdersTest()
    {
        provider.hold(true);
        waited(studio.services.workspaces.openWorkspace(folder.filePath(u"Pelora"_s)));
        waited(studio.payment.account().refresh());
        studio.payment.billing().setPicked(Billing::ownKey);
        frame.start();
        model.id = u"my/camera"_s;
        model.name = u"Camera"_s;
        model.category = u"image-to-video"_s;
        model.output = MediaType::video;
        model.hasPrompt = true;
        // Both ratios are offered so that the size tells where the shape came from: the clip is
        // wide, and a test can hand in a tall frame.
        model.sizing = {FalModel::Sizing::Kind::aspect, u"aspect_ratio"_s, {"16:9", "9:16"}};
        model.imageInput = {FalModel::ImageInput::Kind::single, u"image_url"_s, true};
        studio.services.catalog.add(model);
        clip = add(MediaType::video, {1920, 1080});
    }

    QUuid add(MediaType type, QSize size)
    {
        Asset asset(project, type, u"Inbox/%1"_s.arg(uuidText(QUuid::createUuid())), {}, {});
        asset.width = size.width();
        asset.height = size.height();
        // The content is no real picture, so the width and height set above are all that is known
        // of its shape.
        studio.store.requireLibrary().workspace().write(asset.localFilePath, "picture");
        return studio.store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    GenerateOrder order(const QString &text) const
    {
        GenerateChoices choices;
        choices.text = text;
        const Asset &item = *studio.store.tables().assets.record(clip);
        const GenerationRequest request = choices.request(GenerateKind::extend, item, model, {}, false);
        // The terms are taken when the order is made, as the user would see them. A change of
        // payment after that is what the second test is about.
        return {GenerateKind::extend, clip, request, orders.terms(request), text};
    }
    // Works once in a test, as a finished promise takes no further result.
    void saveFrame(const QUuid &id)
    {
        frame.addResult(id);
        frame.finish();
    }
    qsizetype jobs() const { return studio.store.tables().jobs.rows().size(); }

    const WorkspaceFolder folder;
    QueueProvider provider;
    StandInGateway gateway;
    Studio studio{folder.filePath(QString()), provider.hosts(), gateway.address()};
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Marking marking{studio.services.shell, studio.jobs, gallery.items()};
    PanelDrafts drafts;
    QPromise<QUuid> frame;
    int frames = 0;
    // The order of the members matters: this one is built from the studio, the marking and the
    // drafts, and its coroutine uses "frame" and "frames", so all of them must be declared before
    // it and end after it.
    GenerateOrders orders{studio.services.shell, studio.jobs, marking, drafts, [this](const QUuid &) -> QCoro::Task<QUuid> {
                              ++frames;
                              const QFuture<QUuid> saved = frame.future();
                              co_return co_await saved;
                          }};
    FalModel model;
    std::optional<QUuid> project;
    QUuid clip;
};

} // namespace

TEST_F(GenerateOrdersTest, ArePlacedOnceWhenTheFrameIsThere)
{
    GenerateChoices choices;
    choices.text = u"it runs"_s;
    choices.model = u"fal.ai:my/camera"_s;
    drafts.keep(u"extend"_s, clip, choices.draft());

    // Both orders are placed before the loop runs, so the second meets the first still waiting. It
    // must neither ask for another frame nor make another job.
    const QCoro::Task<> first = orders.place(order(u"it runs"_s)), second = orders.place(order(u"it runs"_s));
    studio.runUntil([&] { return frames > 0; });
    EXPECT_TRUE(orders.isWaiting(GenerateKind::extend, clip));
    EXPECT_EQ(jobs(), 0);
    const QUuid saved = add(MediaType::image, {1080, 1920});
    saveFrame(saved);
    studio.runUntil([&] { return !orders.isWaiting(GenerateKind::extend, clip); });
    ASSERT_EQ(jobs(), 1);
    EXPECT_EQ(frames, 1);
    const GenerationRequest request = *requestOf(studio.store.requireLibrary(), *studio.store.tables().jobs.rows().first());
    EXPECT_EQ(request.referenceIDs, QList{saved});
    EXPECT_EQ(request.orderedReferences().first().assetID, saved);
    EXPECT_EQ(request.size, u"864x1536"_s) << "the shape is that of the frame";
    // The text has been used and is cleared from the draft, while the model stays for the next
    // order.
    const GenerateChoices left(drafts.get(u"extend"_s, clip));
    EXPECT_EQ(left.text, u""_s);
    EXPECT_EQ(left.model, u"fal.ai:my/camera"_s);
}

TEST_F(GenerateOrdersTest, AreNotPlacedForAnotherPriceThanWasSeen)
{
    EXPECT_EQ(failureOf(orders.place(order({}))), "Enter a prompt first.");
    EXPECT_EQ(frames, 0) << "no frame is saved for nothing";

    QCoro::Task<> waiting = orders.place(order(u"it runs"_s));
    studio.runUntil([&] { return frames > 0; });
    // Changed between the order and its frame: the terms were those of the user's own key, so the
    // order must fail instead of charging credits.
    studio.payment.billing().setPicked(Billing::credits);
    saveFrame(add(MediaType::image, {1920, 1080}));
    EXPECT_EQ(failureOf(std::move(waiting)), "Who pays has changed. Look at the new price, then generate again.");
    EXPECT_EQ(jobs(), 0);
}
