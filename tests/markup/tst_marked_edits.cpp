/*
 * Runs edits of marked areas from the order to the saved result against a provider that plays the
 * model. The fixture adds the marking steps to the job queue, offers a model that takes pictures,
 * and stores the picture to edit. Tests then choose what the model returns, run the edit, and
 * compare the saved output with the original pixel by pixel. They also cover a restart in the
 * middle of a job and results that can't be laid back.
 */
#include "../jobs/jobs_test.h"
#include "markup/marked_edits.h"
#include "model/built_in_models.h"
#include "store/lookups.h"
#include "support/media_files.h"

#include <QBuffer>

#include <atomic>

using Step = QueueProvider::Step;

// Edits of marked areas on their whole way. The picture has the shape of a screen, which the model can't make.
class MarkedEdits : public JobsTest {
protected:
    // The steps must be added for each Studio, as must the model, so the test with a second Studio
    // repeats both.
    MarkedEdits()
    {
        addMarkedEdits(studio.jobs.steps());
        edit = offerEditor(studio);
        picture = addPicture(store);
        edit.referenceIDs = {picture};
        makeResults({1024, 1024});
    }

    // On the picture of 1600 × 1000 the boxes cover x 800 to 960, y 400 to 600, and x 880 to 1120,
    // y 500 to 700. They overlap, and the second has no note; the tests rely on both.
    static GenerationRequest offerEditor(Studio &studio)
    {
        FalModel model = builtIn().fluxSchnell;
        model.id = "somebody/edit";
        model.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", true};
        studio.services.catalog.add(model);
        GenerationRequest edit{.model = model.id, .size = "1536x1024"};
        edit.markup = {{0.5, 0.4, 0.1, 0.2, "a moon"}, {0.55, 0.5, 0.15, 0.2}};
        return edit;
    }

    // The file goes straight into the workspace and the record is made by hand, so the width and
    // height set here must match the picture that is written.
    static QUuid addPicture(LibraryStore &store)
    {
        const QString file = "Inbox/imported/screen.png";
        QBuffer png;
        photo({1600, 1000}).save(&png, "PNG");
        store.library()->workspace().write(file, png.data());
        Asset asset(std::nullopt, MediaType::image, file, "screen.png", {});
        asset.width = 1600;
        asset.height = 1000;
        return store.library()->edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }

    // From now on models make green pictures of this size.
    void makeResults(QSize size)
    {
        QImage green(size, QImage::Format_RGB32);
        green.fill(Qt::green);
        QBuffer png;
        green.save(&png, "PNG");
        // The bytes are captured by value because the buffer ends with this method, while the
        // handler answers later downloads. Other steps keep the provider's own answer.
        provider.onAnswer([made = png.data()](Step step, HttpAnswer &answer) {
            if (step == Step::Download)
                answer.body = made;
        });
    }

    QString fileOf(const QUuid &assetID) const
    {
        return store.library()->workspace().absolute(store.tables().assets.record(assetID)->localFilePath);
    }
    // Anything but exactly one output gives a null image, whose size then fails the caller's
    // comparison.
    QImage resultOf(const QUuid &jobID) const
    {
        const Rows<Asset> made = outputs(store.tables(), job(jobID));
        return made.size() == 1 ? QImage(fileOf(made.first()->id)) : QImage();
    }

    // Takes the original from the member `picture`, so a test that edits another picture must set
    // that first.
    void expectLaidBack(const QImage &whole) const
    {
        const QImage original(fileOf(picture));
        // Reading pixels makes sense only if the sizes agree; a null result stops here.
        ASSERT_EQ(whole.size(), original.size());
        EXPECT_EQ(whole.pixelColor(850, 450), QColor(Qt::green));
        // Most of these points lie one pixel beyond an edge. (960, 450) is right of the first box
        // and above the second: inside the rectangle around both, but in neither, so it must stay
        // as it was.
        for (const QPoint &outside : {QPoint(799, 500), QPoint(960, 450), QPoint(1120, 650), QPoint(850, 399), QPoint(10, 10)})
            EXPECT_EQ(whole.pixel(outside), original.pixel(outside)) << outside.x();
    }

    GenerationRequest edit;
    QUuid picture;
};

TEST_F(MarkedEdits, ShowTheModelNumberedBoxesAndChangeOnlyThose)
{
    const QUuid id = run(edit);
    expectLaidBack(resultOf(id));

    // The areas are 320 × 300 pixels together, so the model gets twice as much around them.
    const QJsonObject input = provider.jobs().last().input;
    // The piece is square, so a square is ordered in spite of the 1536x1024 in the request.
    EXPECT_EQ(input["image_size"], (QJsonObject{{"width", 1024}, {"height", 1024}}));
    EXPECT_TRUE(input["prompt"].toString().contains("Box 2: apply the instruction here"));
    const QImage sent = QImage::fromData(provider.uploaded(input["image_urls"][0].toString()));
    ASSERT_EQ(sent.size(), QSize(640, 640));
    // The piece is sent at its own scale, 640 pixels for 640, so a point of the original is found
    // by subtracting the piece's top left corner.
    const QImage before = QImage(fileOf(picture)).copy(request(id).markupPiece->rect());
    const QPoint corner = QPoint(800, 400) - request(id).markupPiece->rect().topLeft();
    const QColor red = QColor::fromRgbF(0.93F, 0.11F, 0.14F);
    // (2, 2) lies in the ground of the number's label and (80, 0) halfway along the top line of
    // the box, which is 160 wide. (50, 50) is inside the box, where the picture must stay visible
    // to the model.
    EXPECT_EQ(sent.pixel(corner + QPoint(2, 2)), red.rgb());
    EXPECT_EQ(sent.pixel(corner + QPoint(80, 0)), red.rgb());
    EXPECT_EQ(sent.pixel(corner + QPoint(50, 50)), before.pixel(corner + QPoint(50, 50)));
    int white = 0; // the digit
    for (int x = 2; x < 20; ++x)
        white += sent.pixelColor(corner + QPoint(x, 11)) == QColor(Qt::white);
    EXPECT_GT(white, 0);
}

TEST_F(MarkedEdits, TakeTheWholeResultIfTheUserWantsThat)
{
    // Without confinement the model gets the full picture instead of a piece, and its answer is
    // kept in its own size.
    edit.confineToMarks = false;
    EXPECT_EQ(resultOf(run(edit)).size(), QSize(1024, 1024));
    EXPECT_EQ(
        QImage::fromData(provider.uploaded(provider.jobs().last().input["image_urls"][0].toString())).size(), QSize(1600, 1000));
}

TEST_F(MarkedEdits, AreLaidBackAlsoAfterTheNextStart)
{
    std::atomic<bool> asked = false;
    provider.onAnswer([&](Step step, HttpAnswer &answer) {
        // The exchange makes this true for the first status request only. That one is left
        // hanging, which keeps the job unfinished until the Studio is gone.
        if (step == Step::Status && !asked.exchange(true))
            answer = {.cut = HttpAnswer::Cut::BeforeStatus, .silent = true};
    });
    std::optional<Studio> earlier(std::in_place, folder.filePath("earlier"), provider.hosts(), QString());
    addMarkedEdits(earlier->jobs.steps());
    waited(earlier->store.openWorkspace(folder.filePath("Other")));
    // The members now describe the picture in the other workspace, where expectLaidBack() will
    // look it up.
    edit = offerEditor(*earlier);
    picture = addPicture(earlier->store);
    edit.referenceIDs = {picture};
    const QUuid id = earlier->jobs.orders().enqueueRequests({edit}, {}).first();
    const std::weak_ptr<Library> library = earlier->store.library();
    Studio::runUntil([&] { return asked.load(); });
    earlier.reset();
    // Something may hold the library a little longer than the Studio itself. The fixture opens the
    // same workspace only once nobody does.
    Studio::runUntil([&] { return library.expired(); });

    makeResults({1024, 1024});
    open("Other");
    studio.services.catalog.remove(edit.model); // what was ordered is in the job
    retry(id);
    expectLaidBack(resultOf(id));
    // The retry fetches the result of the job already sent; a second one would mean ordering the
    // edit anew.
    EXPECT_EQ(provider.jobs().size(), 1);
}

TEST_F(MarkedEdits, ThatCannotBeLaidBackKeepTheResultForSavingItRaw)
{
    // The piece sent is square, so 1024 × 700 can't be fitted into it.
    makeResults({1024, 700});
    const QUuid reshaped = run(edit);
    EXPECT_TRUE(job(reshaped).errorMessage->startsWith("The model changed the picture’s shape"));
    EXPECT_TRUE(queue.hasRecoverableResult(reshaped));
    saveRaw(reshaped);
    EXPECT_EQ(resultOf(reshaped).size(), QSize(1024, 700));

    // Square results again, so that the missing original is the only reason left to fail.
    makeResults({1024, 1024});
    // Holding the provider keeps the job generating until the original has been removed. Without
    // it the edit could finish first.
    provider.hold(true);
    const QUuid orphan = enqueue(edit);
    runUntilItSays(orphan, "Generating…");
    store.library()->workspace().remove(store.tables().assets.record(picture)->localFilePath);
    provider.hold(false);
    studio.runUntilIdle();
    EXPECT_TRUE(job(orphan).errorMessage->startsWith("The original is gone"));
    EXPECT_TRUE(queue.hasRecoverableResult(orphan));
    // One job for each of the two edits: neither failing nor saving raw has sent another.
    EXPECT_EQ(provider.jobs().size(), 2);
}
