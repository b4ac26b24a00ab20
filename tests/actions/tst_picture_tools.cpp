/*
 * Tests the panels that enlarge a picture or cut something out of it, from the words they show to
 * the job they send and the picture that is kept. A test gets its picture by running an ordinary
 * job, opens a panel on it, presses inside order(), and then reads what the provider received and
 * what the store holds. The panels of one test share the same drafts, so a panel that is opened
 * again on a picture finds the earlier choices. What the cut-out models answer is whatever cutOuts
 * holds when they are asked.
 */
#include "../jobs/jobs_test.h"
#include "actions/cut_out_view_model.h"
#include "actions/picture_tools.h"
#include "actions/upscale_view_model.h"
#include "providers/result_files.h"
#include "store/lookups.h"

#include <QBuffer>
#include <QSemaphore>
#include <QSignalSpy>

using Step = QueueProvider::Step;

namespace {

// Stands first among the bases of PictureToolsTest, so that the list exists before JobsTest is
// given the callback that reads it, and is still there while JobsTest is being destroyed.
struct Delivered {
    QList<ModelOutput> cutOuts; // other models make plain pictures
    QList<ModelOutput> make(const QString &model, const QJsonObject &input) const
    {
        const QList<FalListing> &tools = FalCatalog::cutOutTools();
        // Goes by the model's id alone. A cut-out tool gets the list even when it is empty, which
        // is how a test plays a model that found nothing.
        const bool isTool = std::ranges::find(tools, model, &FalListing::id) != tools.end();
        return isTool ? cutOuts : plainPictures(model, input);
    }
};

ModelOutput output(const QImage &picture, const QString &label = {})
{
    QBuffer buffer;
    // PNG loses nothing and keeps transparency, so the tests can compare single pixels of a result
    // exactly.
    picture.save(&buffer, "PNG");
    return {buffer.data(), "image/png", label};
}

class PictureToolsTest : protected Delivered, public JobsTest {
protected:
    PictureToolsTest()
        : JobsTest([this](const QString &model, const QJsonObject &input) { return make(model, input); })
    {
    }

    // The size is only written into the record; the file stays as the job made it. That lets a
    // test have a picture of 6000 × 4000 without making one. Each call also leaves one job with
    // the provider, which the job counts in the tests include.
    QUuid addPicture(int width = 64, int height = 48)
    {
        const QUuid id = made(run()).first()->id;
        store.library()->edit([&](Edit &edit) {
            edit.set(store.tables().assets.record(id), &Asset::width, qint64(width));
            edit.set(store.tables().assets.record(id), &Asset::height, qint64(height));
        });
        return id;
    }
    Rows<Asset> made(const QUuid &jobID) const { return outputs(store.tables(), job(jobID)); }
    // Right only as long as the table lists its latest job first.
    const GenerationJob &newest() const { return *store.tables().jobs.rows().first(); }
    QImage pictureOf(const Asset &asset) const { return QImage(store.library()->workspace().absolute(asset.localFilePath)); }

    // Runs the job that this orders to its end. The tool may have to be read first.
    void order(const std::function<void()> &press)
    {
        // The job may appear some time after the press, so the first wait is for one row more than
        // before. Waiting for idleness alone could end before there is a job at all. For the same
        // reason a press that orders nothing doesn't belong in here.
        const qsizetype before = store.tables().jobs.rows().size();
        press();
        Studio::runUntil([&] { return store.tables().jobs.rows().size() > before; });
        studio.runUntilIdle();
    }

    std::unique_ptr<UpscaleViewModel> upscale(const QUuid &id)
    {
        return std::make_unique<UpscaleViewModel>(studio.services.shell, studio.payment, orders, drafts, id);
    }
    std::unique_ptr<CutOutViewModel> cutOut(const QUuid &id)
    {
        return std::make_unique<CutOutViewModel>(studio.payment, orders, drafts, id);
    }
    static void choose(ToolPanel &panel, const QString &title)
    {
        // Kept in a variable because the iterator points into it. The title has to be exactly that
        // of a tool which the panel offers.
        const QList<Choice> tools = panel.tools();
        std::ranges::find(tools, title, &Choice::title)->choose();
    }

    // Outlives the single panels, which take it by reference, and is declared before the tools
    // that are built with it.
    PanelDrafts drafts;
    const PictureTools tools{studio.services.shell, studio.payment, studio.jobs, drafts};
};

} // namespace

TEST_F(PictureToolsTest, UpscaleShowsTheSizeAndPriceOfWhatIsSent)
{
    const QUuid large = addPicture(6000, 4000);
    // Holds back the tool's description, so the panel can be looked at while it loads. The
    // callback waits on a thread other than the test's, which goes on to release it. A hundred
    // permits are enough for further descriptions not to wait.
    QSemaphore description;
    provider.onAnswer([&](Step step, HttpAnswer &) {
        if (step == Step::Document)
            description.acquire();
    });
    auto panel = upscale(large);
    EXPECT_TRUE(panel->isLoading());
    EXPECT_EQ(panel->factorText(), "Reading this tool's settings…");
    // Pressed while the panel still loads, this must order nothing. The count of jobs near the end
    // of the test would show it.
    panel->upscale();
    description.release(100);
    Studio::runUntil([&] { return !panel->isLoading(); });
    provider.onAnswer({});
    EXPECT_EQ(panel->factors().size(), 3);
    // Twice the size would be 12000 × 8000. The long side is held at 8192 instead, and the short
    // one follows: 4000 × 8192 / 6000 = 5461.3, which comes out as 5462.
    EXPECT_EQ(panel->sizes(), "6000 × 4000  →  8192 × 5462 pixels");
    // The price comes in later than the panel, so the text is waited for instead of being compared
    // at once.
    const auto comesToSay = [&](const QString &text) { return soon([&] { return panel->payingWith()->text() == text; }); };
    EXPECT_TRUE(comesToSay("Paid by your fal.ai key · ≈ $11.25")) << qPrintable(panel->payingWith()->text());

    panel->setFactor("3");
    choose(*panel, "Topaz");
    Studio::runUntil([&] { return !panel->isLoading(); });
    panel = upscale(large);
    EXPECT_EQ(std::pair(panel->chosen(), panel->factor()), std::pair(1, QString("3")));
    // The rate for the chosen factor wins over the general price: with factor 3 the panel has to
    // say 12 credits, not 5.
    gateway.setPrice(FalCatalog::upscaleTools()[1].id,
        QJsonObject{{"credits", 5}, {"rates", QJsonObject{{"upscale_factor", QJsonObject{{"2", 5}, {"3", 12}}}}}});
    payWith(Billing::credits);
    EXPECT_TRUE(comesToSay("Paid with Pelora Credits · 12 credits")) << qPrintable(panel->payingWith()->text());
    payWith(Billing::ownKey);

    const QUuid small = addPicture(1000, 750);
    panel = upscale(small);
    // The factor 3 belongs to the draft of the large picture. This one starts with 2 again, so
    // 1000 × 750 becomes 2000 × 1500.
    EXPECT_EQ(panel->sizes(), "1000 × 750  →  2000 × 1500 pixels");
    int closings = 0;
    QObject::connect(panel.get(), &ActionPanel::closed, panel.get(), [&] { ++closings; });
    // The second press must neither close the panel again nor pay twice, and the job has to go on
    // although its panel is destroyed right after.
    order([&] {
        panel->upscale();
        panel->upscale();
        panel.reset();
    });
    EXPECT_EQ(closings, 1);
    EXPECT_EQ(provider.jobs().size(), 3) << "two pictures, and one of them enlarged";
    EXPECT_EQ(provider.jobs().last().input["upscale_factor"], 2);
    EXPECT_EQ(store.tables().childEdges.first(small)->relationshipType, "upscaledFrom");
}

// A factor that nobody has offered would be paid for.
TEST_F(PictureToolsTest, UpscaleWithoutAFactorTellsNoNewSize)
{
    const QUuid id = addPicture(1000, 750);
    provider.onAnswer([](Step step, HttpAnswer &answer) {
        if (step == Step::Document)
            answer = {.status = 503};
    });
    auto panel = upscale(id);
    Studio::runUntil([&] { return !panel->isLoading(); });
    EXPECT_TRUE(panel->problem().startsWith("Could not read SeedVR2's settings: ")) << qPrintable(panel->problem());
    provider.onAnswer({});
    // Refers to the variable, not to one panel, so the same checks serve for the panel whose
    // settings failed to load and for the one opened on the odd model.
    const auto tellsNothing = [&] {
        EXPECT_EQ(panel->factorText(), "This tool chooses the size itself");
        EXPECT_EQ(panel->sizes(), "1000 × 750 pixels");
        EXPECT_EQ(panel->payingWith()->text(), "Paid by your fal.ai key");
    };
    tellsNothing();

    // Takes the id of the usual upscaler, so the next panel finds this model in its place. None of
    // its values is a positive number, so no factor can be offered.
    FalModel odd{.id = FalCatalog::upscaler().id, .name = "Odd", .promptRequired = false};
    odd.imageInput = {FalModel::ImageInput::Kind::single, "image_url", true};
    odd.settings = {{{.field = "scale", .kind = FalModel::Setting::Kind::number, .values = {"0", "x8", "-1", ""}}}};
    studio.services.catalog.add(odd);
    panel = upscale(id);
    tellsNothing();
    order([&] { panel->upscale(); });
    // Without a factor the field "scale" must be left out of the request altogether.
    EXPECT_EQ(provider.jobs().last().input.keys(), QStringList("image_url"));
}

TEST_F(PictureToolsTest, CutOutReadsADescriptionOnlyWhereTheToolDoes)
{
    cutOuts = {output(QImage(8, 8, QImage::Format_RGB32))};
    const QUuid fox = addPicture(), cat = addPicture();
    auto panel = cutOut(fox);
    EXPECT_EQ(panel->chosen(), 0);
    EXPECT_TRUE(panel->isReady());
    choose(*panel, "SAM 3");
    EXPECT_EQ(panel->tip(), "Type what to keep first");
    // Does nothing, because this tool still lacks a description. A blank one doesn't count either.
    panel->runCutOut();
    panel->setKeep(" ");
    EXPECT_EQ(panel->chosen(), 2) << "nothing was said yet";
    panel->setKeep(" the fox ");
    EXPECT_EQ(panel->hint(), "Only what you describe is kept.");
    // Once something has been described, the tool follows the text: emptied, it falls back to the
    // first, automatic tool, and with words it returns to the one that reads them. Before that, a
    // blank text leaves the choice alone.
    panel->setKeep(" ");
    EXPECT_EQ(panel->chosen(), 0);
    panel->setKeep(" the fox ");
    EXPECT_EQ(panel->chosen(), 2);
    order([&] {
        panel->runCutOut();
        panel->runCutOut();
    });
    // Two jobs made the pictures, so both presses together added just one.
    ASSERT_EQ(provider.jobs().size(), 3);
    // Spaces around the description are dropped for the request only. The draft keeps them as
    // typed, as the panel opened again below shows.
    EXPECT_EQ(provider.jobs().last().input["prompt"], "the fox");
    EXPECT_EQ(store.tables().childEdges.first(fox)->relationshipType, "editedFrom");

    EXPECT_EQ(cutOut(cat)->keep(), "");
    panel = cutOut(fox);
    EXPECT_EQ(std::pair(panel->chosen(), panel->keep()), std::pair(2, QString(" the fox ")));
    choose(*panel, "Bria RMBG 2.0");
    EXPECT_TRUE(panel->hint().startsWith("This tool decides for itself"));
    EXPECT_EQ(cutOut(fox)->chosen(), 1);
    // The draft still has a description, but a tool that reads none must not be sent it.
    order([&] { panel->runCutOut(); });
    EXPECT_EQ(provider.jobs().last().model, FalCatalog::cutOutTools()[1].id);
    EXPECT_EQ(provider.jobs().last().input.keys(), QStringList("image_url"));
}

TEST_F(PictureToolsTest, WaitForAPayerWhoCanPayForTheTool)
{
    const QUuid id = addPicture();
    // A null price means that credits can't buy this tool, so the panel has to stop being ready
    // once that is known.
    gateway.setPrice(FalCatalog::cutOutTools().first().id, QJsonValue());
    payWith(Billing::credits);
    auto panel = cutOut(id);
    Studio::runUntil([&] { return !panel->isReady(); });
    const QSignalSpy closed(panel.get(), &ActionPanel::closed);
    panel->runCutOut();
    EXPECT_EQ(closed.count(), 0);
    EXPECT_EQ(panel->tip(), "");
    const QSignalSpy changed(panel.get(), &ToolPanel::changed);
    payWith(Billing::ownKey);
    EXPECT_GT(changed.count(), 0);
    EXPECT_TRUE(panel->isReady());
}

TEST_F(PictureToolsTest, ACutOutIsSeeThroughWhateverTheModelSends)
{
    const QUuid id = addPicture();
    const QImage original = pictureOf(*store.tables().assets.record(id)).convertToFormat(QImage::Format_ARGB32);
    // Half as wide and high as the picture, so it has to be enlarged before it fits. Its white
    // columns 0 to 15 then cover columns 0 to 31 of the picture.
    QImage mask(32, 24, QImage::Format_RGB32); // smaller than the picture, and white on its left half
    mask.fill(Qt::black);
    for (int y = 0; y < mask.height(); ++y)
        std::fill_n(reinterpret_cast<QRgb *>(mask.scanLine(y)), 16, qRgb(255, 255, 255));
    QImage preview(64, 48, QImage::Format_RGB32);
    preview.fill(Qt::magenta);
    QImage cut(64, 48, QImage::Format_ARGB32);
    // See-through everywhere but for one blue pixel. That pixel lies in the white half of the
    // mask, so it shows whether the model's own cut-out was used or the mask was laid over the
    // original.
    cut.fill(qRgba(0, 255, 0, 0));
    cut.setPixel(5, 5, qRgba(0, 0, 255, 255));
    const auto cutOutWith = [&](const QList<ModelOutput> &sent, const QString &what = "the fox") {
        cutOuts = sent;
        auto panel = cutOut(id);
        // An empty text also matters here: it leads the panel back to an automatic tool, although
        // the draft still has the fox from the call before.
        panel->setKeep(what);
        order([&] { panel->runCutOut(); });
    };

    for (const Billing payer : {Billing::ownKey, Billing::credits}) {
        payWith(payer);
        for (const QList<ModelOutput> &sent : {QList{output(preview), output(mask, maskLabel)}, {output(mask, maskLabel)}}) {
            cutOutWith(sent);
            ASSERT_EQ(newest().status, "completed") << qPrintable(newest().errorMessage.value_or(QString()));
            ASSERT_EQ(made(newest().id).size(), 1);
            const QImage result = pictureOf(*made(newest().id).first());
            EXPECT_EQ(result.size(), original.size());
            // Pixel (4, 40) falls on (2, 20) of the mask, which is white, so it must be the
            // original's and not the magenta of the preview. Pixel (60, 4) falls on (30, 2), which
            // is black, and must be wholly empty.
            EXPECT_EQ(result.pixel(4, 40), original.pixel(4, 40));
            EXPECT_EQ(result.pixel(60, 4), 0U);
        }
        cutOutWith({output(cut), output(mask, maskLabel)});
        ASSERT_EQ(made(newest().id).size(), 1);
        EXPECT_EQ(pictureOf(*made(newest().id).first()).pixel(5, 5), qRgba(0, 0, 255, 255));

        cutOutWith({});
        EXPECT_EQ(newest().errorMessage, "The model found nothing that fits the description.");
        notices.clear();
        cutOutWith({output(preview)}, {}); // an automatic tool
        EXPECT_EQ(notices, QStringList("Nothing was cut out: no part of the result is see-through."));
        EXPECT_EQ(made(newest().id).size(), 1);
    }
}

TEST_F(PictureToolsTest, ACutOutWhoseOriginalIsGoneKeepsWhatWasPaid)
{
    const QUuid id = addPicture();
    QImage white(64, 48, QImage::Format_RGB32);
    white.fill(Qt::white);
    cutOuts = {output(white), output(white, maskLabel)};
    // The path is worked out now, so the callback needs nothing from the store. The file goes only
    // when the result is fetched: by then the model has done its work, but the mask hasn't been
    // laid over the original.
    provider.onAnswer([&, file = store.library()->workspace().absolute(store.tables().assets.record(id)->localFilePath)](
                          Step step, HttpAnswer &) {
        if (step == Step::Download)
            QFile::remove(file);
    });
    auto panel = cutOut(id);
    panel->setKeep("the fox");
    order([&] { panel->runCutOut(); });
    const QUuid jobID = newest().id;
    EXPECT_EQ(newest().errorMessage, "The original is gone, so what the model found can’t be cut out of it.");
    EXPECT_TRUE(queue.hasRecoverableResult(jobID));
    // Saves what the model sent as it came, so the picture and the mask become two assets.
    saveRaw(jobID);
    EXPECT_EQ(made(jobID).size(), 2);
}
