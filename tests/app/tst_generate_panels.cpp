#include "actions/generate_action_view_model.h"
#include "app/window_test.h"
#include "base/settings.h"
#include "jobs/job_record.h"
#include "markup/marking.h"
#include "store/lookups.h"
#include "support/media_files.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "ui/double_clicks.h"

namespace {

struct Remote {
    Remote() { gateway.setPrice(u"my/camera"_s, QJsonObject{{"credits", 600}, {"per", "second"}, {"rate", 150}}); }

    QueueProvider provider{[](const QString &id, const QJsonObject &input) {
        return id.startsWith(u"openrouter") ? QList{ModelOutput::answer(u"It runs fast."_s)} : plainPictures(id, input);
    }};
    StandInGateway gateway;
};

// The window with one picture selected. Two models that edit and one that animates are the user's own.
class GeneratePanelsTest : protected Remote, public WindowTest {
protected:
    explicit GeneratePanelsTest(bool withCredits = false)
        : WindowTest(standIns(provider.hosts(), withCredits ? gateway.address() : QString()))
    {
        session.window()->resize(1360, 880);
        waited(session.root().payment()->billing().keysReady());
        provider.hold(true);
        makePicture(pathOf(fox), {.size = {64, 36}});
        const FalModel brush{.id = u"my/brush"_s,
            .name = u"Brush"_s,
            .category = u"image-to-image"_s,
            .hasPrompt = true,
            .settings = {{{.field = u"quality"_s, .label = u"Quality"_s, .values = {"low", "high"}}}},
            .maxCount = 4,
            .imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true}};
        FalModel pen = brush, camera = brush;
        pen.id = u"my/pen"_s;
        pen.name = u"Pen"_s;
        camera.id = u"my/camera"_s;
        camera.name = u"Camera"_s;
        camera.category = u"image-to-video"_s;
        camera.output = MediaType::video;
        camera.settings = {
            {{.field = u"duration"_s, .label = u"Duration"_s, .values = {"auto", "4"}, .defaultValue = u"auto"_s}}};
        camera.maxCount = 1;
        camera.imageInput = {FalModel::ImageInput::Kind::single, u"image_url"_s, true};
        for (const FalModel &model : {brush, pen, camera})
            services.catalog.add(model);
        services.state.select({fox}, fox);
    }

    QString pathOf(const QUuid &id) const { return services.store.library()->workspace().absolute(item(id).localFilePath); }
    QUuid addClip()
    {
        const QUuid id = addItem([](Asset &asset) {
            asset.mediaType = u"video"_s;
            asset.localFilePath = u"Inbox/imported/run.mp4"_s;
            asset.width = 64;
            asset.height = 36;
        });
        makeClip(pathOf(id), {.size = {64, 36}});
        return id;
    }
    void write(const QString &placeholder, const QString &text)
    {
        hand().click(placeholder);
        hand().key(Qt::Key_End, Qt::ControlModifier);
        hand().type(text);
    }
    void choose(const QString &setting, const QString &value)
    {
        hand().click(setting);
        hand().click(value);
    }
    void closePanel()
    {
        hand().key(Qt::Key_Escape);
        EXPECT_TRUE(soon([&] { return !services.itemActions.panels().page().view; }));
    }
    const GenerateActionViewModel &panel()
    {
        return dynamic_cast<const GenerateActionViewModel &>(*services.itemActions.panels().page().view);
    }
    Marking &marking() { return *session.root().marking(); }
    QList<GenerationRequest> orders() const
    {
        QList<GenerationRequest> requests;
        const Library &library = services.store.requireLibrary();
        for (const GenerationJob *job : library.tables().jobs.rows())
            requests.prepend(*requestOf(library, *job));
        return requests;
    }

    const QUuid fox = addItem([](Asset &asset) {
        asset.width = 64;
        asset.height = 36;
    });
    const QString whatToChange = u"What should change? e.g. make the jacket red"_s;
};

// The same with credits.
class CreditsPanelsTest : public GeneratePanelsTest {
protected:
    CreditsPanelsTest()
        : GeneratePanelsTest(true)
    {
        BillingState &billing = session.root().payment()->billing();
        billing.setPicked(Billing::credits);
        waited(session.root().payment()->account().refresh());
    }
};

} // namespace

TEST_F(GeneratePanelsTest, OrderOnceAndKeepTheRest)
{
    hand().click(u"Edit…"_s);
    write(whatToChange, u"more snow"_s);
    choose(u"Model, Brush"_s, u"Pen"_s);
    choose(u"Quality, Model default"_s, u"high"_s);
    hand().item(u"Paid by your fal.ai key · ≈ $0.25"_s);
    const DoubleClicks doubleClicks; // which the application has
    hand().doubleClick(u"Edit"_s, [&] { EXPECT_TRUE(vanishes(u"Edit Image"_s)); });
    EXPECT_EQ(services.state.selection(), QSet{fox}) << "the second click fell through";
    ASSERT_EQ(orders().size(), 1);
    const GenerationRequest order = orders().first();
    EXPECT_EQ(order.model, u"my/pen"_s);
    EXPECT_EQ(order.prompt, u"more snow"_s);
    EXPECT_EQ(order.options->value(u"quality"_s), u"high"_s);
    EXPECT_EQ(order.referenceIDs, QList{fox});

    hand().click(u"Edit…"_s);
    hand().item(u"Model, Pen"_s);
    hand().item(u"Quality, high"_s);
    EXPECT_EQ(panel().text(), u""_s);
    hand().click(u"Edit"_s);
    EXPECT_EQ(orders().size(), 1) << "there is nothing to do";
    write(whatToChange, u"less snow"_s);
    closePanel();
    hand().click(u"Edit…"_s);
    hand().item(whatToChange);
    EXPECT_EQ(panel().text(), u"less snow"_s);
    closePanel();

    const QUuid hare = addItem();
    services.state.select({hare}, hare);
    hand().click(u"Variation…"_s);
    hand().item(u"Model, Brush"_s);
    EXPECT_TRUE(panel().text().isEmpty() && panel().isReady()) << "how different it should be is a whole prompt";
    closePanel();
    hand().click(u"Edit…"_s);
    hand().item(u"Model, Pen"_s); // the last that has edited
    EXPECT_EQ(panel().text(), u""_s);
}

TEST_F(GeneratePanelsTest, WorkByKeyboardAlone)
{
    hand().item(u"Animate…"_s).forceActiveFocus(Qt::TabFocusReason);
    hand().key(Qt::Key_Return);
    hand().item(u"Model, Camera"_s);
    hand().settles();
    EXPECT_EQ(hand().tabFaults(), QStringList());
    closePanel();
    hand().key(Qt::Key_Return);
    hand().item(u"Model, Camera"_s);
    EXPECT_TRUE(soon([&] { return hand().item(u"Describe the motion and the camera"_s).hasActiveFocus(); }));
    hand().type(u"it runs"_s);
    hand().key(Qt::Key_Return, Qt::ShiftModifier);
    hand().type(u"and"_s);
    hand().key(Qt::Key_Return, Qt::AltModifier);
    hand().type(u"jumps"_s);
    const DoubleClicks doubleClicks; // which the application has
    for (const bool repeated : {false, true, true}) {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_Return, {}, u"\r"_s, repeated);
        QCoreApplication::sendEvent(session.window(), &press);
        hand().settles();
    }
    EXPECT_TRUE(vanishes(u"Describe the motion and the camera"_s));
    ASSERT_EQ(orders().size(), 1);
    EXPECT_EQ(orders().first().prompt, u"it runs\nand\njumps"_s);
    EXPECT_EQ(orders().first().relationship, RelationshipType::imageToVideo);
}

TEST_F(GeneratePanelsTest, ContinueAClipAlsoWhenClosedMeanwhile)
{
    const QUuid clip = addClip();
    services.state.select({clip}, clip);
    hand().click(u"Continue…"_s);
    write(u"What happens next?"_s, u"it stops"_s);
    std::shared_ptr<void> hold = waited(services.store.library()->holdFiles()); // for which the clip's last frame waits
    hand().click(u"Continue"_s);
    hand().key(Qt::Key_Escape);
    EXPECT_TRUE(vanishes(u"Continue Clip"_s));
    hand().click(u"Continue…"_s); // as if nothing had happened
    hand().item(u"Continue Clip"_s);
    hand().click(u"Continue"_s);
    hold.reset();
    EXPECT_TRUE(vanishes(u"Continue Clip"_s));
    ASSERT_EQ(orders().size(), 1);
    const QUuid frame = orders().first().referenceIDs.value(0);
    EXPECT_EQ(item(frame).type(), MediaType::image);
    EXPECT_EQ(session.root().jobs()->inPlace().inPlaceWork(clip)->kind, InPlaceWork::ContinueClip);
    hand().click(u"Continue…"_s);
    hand().item(u"Continue Clip"_s);
    EXPECT_EQ(panel().text(), u""_s);
}

TEST_F(GeneratePanelsTest, EditTheMarkedAreas)
{
    hand().click(u"Edit…"_s);
    write(whatToChange, u"more snow"_s);
    hand().click(u"Mark Areas…"_s);
    EXPECT_TRUE(vanishes(u"Edit Image"_s));
    EXPECT_EQ(marking().markedItem(), fox);
    const QList<MarkupBox> boxes{{0.1, 0.1, 0.5, 0.5, u"here"_s}};
    marking().setBoxes(fox, boxes);
    marking().finish();
    hand().item(u"1 area marked"_s);
    EXPECT_EQ(panel().text(), u"more snow"_s);
    hand().click(u"Change only the marked areas"_s);
    hand().item(u"The model is asked to stay inside the boxes, but may alter other parts."_s);
    hand().click(u"Edit"_s);
    EXPECT_TRUE(vanishes(u"Edit Image"_s));
    ASSERT_EQ(orders().size(), 1);
    EXPECT_EQ(orders().first().markup, boxes);
    EXPECT_EQ(orders().first().confineToMarks, false);
    EXPECT_TRUE(marking().boxes(fox).isEmpty());
}

TEST_F(GeneratePanelsTest, FollowTheNotesOfTheMarkedAreas)
{
    const auto mark = [&](const QString &button, const QList<MarkupBox> &boxes) {
        hand().click(button);
        EXPECT_TRUE(vanishes(u"Edit Image"_s));
        marking().setBoxes(fox, boxes);
        marking().finish();
        hand().item(whatToChange);
        return panel().text();
    };
    hand().click(u"Edit…"_s);
    EXPECT_EQ(mark(u"Mark Areas…"_s, {{.note = u"a door"_s}}), u"a door");
    EXPECT_EQ(mark(u"Edit Marks…"_s, {{.note = u"a window"_s}}), u"a window");
    EXPECT_EQ(mark(u"Edit Marks…"_s, {}), u"a window") << "nothing that was written is lost";
    write(whatToChange, u" of glass"_s);
    EXPECT_EQ(mark(u"Mark Areas…"_s, {{.note = u"a gate"_s}}), u"a window of glass");
}

TEST_F(GeneratePanelsTest, KeepARewriteThatComesWhenTheyHaveClosed)
{
    const QString placeholder = u"Describe the motion and the camera"_s;
    hand().click(u"Animate…"_s);
    write(placeholder, u"it runs"_s);
    hand().click(u"Improve with AI"_s);
    closePanel();
    provider.hold(false);
    EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
    hand().click(u"Animate…"_s);
    hand().item(placeholder);
    EXPECT_EQ(panel().text(), u"It runs fast."_s);

    hand().click(u"Improve with AI"_s);
    write(placeholder, u"!"_s);
    hand().item(u"Improve with AI"_s);
    EXPECT_EQ(panel().text(), u"It runs fast.!"_s) << "what was typed meanwhile counts";
    hand().click(u"Animate"_s);
    EXPECT_TRUE(vanishes(placeholder));
    ASSERT_EQ(orders().size(), 1);
    ASSERT_EQ(orders().first().improvements.value_or(QList<PromptImprovement>()).size(), 1);
    EXPECT_EQ(orders().first().improvements->first().from, u"it runs"_s);
}

TEST_F(GeneratePanelsTest, GoOnInThePromptBarWithAllOfIt)
{
    const QList<MarkupBox> boxes{{0.1, 0.1, 0.5, 0.5, u"red"_s}};
    marking().setBoxes(fox, boxes);
    hand().click(u"Edit…"_s);
    hand().item(u"Model, Brush"_s);
    EXPECT_EQ(panel().text(), u"red"_s) << "the note of the marked area";
    choose(u"Model, Brush"_s, u"Pen"_s);
    choose(u"Quality, Model default"_s, u"high"_s);
    hand().click(u"More Options…"_s);
    EXPECT_TRUE(vanishes(u"Edit Image"_s));
    const ComposerState &composer = session.root().composer()->state();
    EXPECT_EQ(composer.text(), u"red"_s);
    EXPECT_EQ(composer.models().selectedModels(), QSet{u"fal.ai:my/pen"_s});
    EXPECT_EQ(composer.request().options->value(u"quality"_s), u"high"_s);
    EXPECT_EQ(composer.request().markup, boxes);
    EXPECT_EQ(composer.request().referenceIDs, QList{fox});
    EXPECT_TRUE(marking().boxes(fox).isEmpty());
    EXPECT_TRUE(orders().isEmpty());
}

TEST_F(GeneratePanelsTest, StartNoModelThatBeginsWithAnotherPicture)
{
    provider.onAnswer([](QueueProvider::Step step, HttpAnswer &answer) {
        if (step == QueueProvider::Step::Document)
            answer.body.replace("\"image_url\"", "\"image_urls\"");
    });
    hand().click(u"Animate…"_s);
    write(u"Describe the motion and the camera"_s, u"it runs"_s);
    choose(u"Model, Camera"_s, u"Veo 3.1 Fast"_s);
    hand().item(u"Veo 3.1 Fast can't animate an image. Choose another model."_s);
    hand().click(u"Animate"_s);
    EXPECT_TRUE(orders().isEmpty());
    choose(u"Model, Select Model"_s, u"Camera"_s);
    EXPECT_TRUE(vanishes(u"Veo 3.1 Fast can't animate an image. Choose another model."_s));
    hand().click(u"Animate"_s);
    EXPECT_TRUE(vanishes(u"Describe the motion and the camera"_s));
    EXPECT_EQ(orders().size(), 1);
}

TEST_F(CreditsPanelsTest, OrderWhatTheyPrice)
{
    hand().click(u"Animate…"_s);
    write(u"Describe the motion and the camera"_s, u"it runs"_s);
    hand().item(u"Length, 4 s"_s);
    hand().item(u"Paid with Pelora Credits · 600 credits"_s);
    QTest::sendKeyEvent(QTest::Press, session.window(), Qt::Key_Return, u'\r', Qt::NoModifier);
    hand().item(u"Use 600 credits?"_s);
    QTest::sendKeyEvent(QTest::Release, session.window(), Qt::Key_Return, u'\r', Qt::NoModifier);
    hand().key(Qt::Key_Return);
    hand().item(u"This costs more than 500 credits. A generation that fails costs nothing."_s);
    hand().click(u"Cancel"_s);
    EXPECT_TRUE(vanishes(u"Use 600 credits?"_s));
    EXPECT_EQ(panel().text(), u"it runs"_s);
    EXPECT_TRUE(orders().isEmpty());

    hand().key(Qt::Key_Return);
    hand().item(u"Use 600 credits?"_s);
    services.alerts.answer(1);
    EXPECT_TRUE(vanishes(u"Describe the motion and the camera"_s));
    ASSERT_EQ(orders().size(), 1);
    EXPECT_EQ(orders().first().options->value(u"duration"_s), u"4"_s);
}
