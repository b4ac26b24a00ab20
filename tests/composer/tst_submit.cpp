/*
 * Tests the way of an order from the submit button to the queue: the price is looked up, a
 * question or a refusal may come between, and the request is stored as a job, after which the
 * composer lets go of what was ordered. Tests set the request up through the composer's state,
 * order with press(), which waits, or with submit.run(), which doesn't, and read the stored
 * requests with queued(). Several move the clock or hold answers back, so that text, price or
 * attachments change while an order is under way. The last test puts the application together
 * itself, around a locked keyring.
 */
#include "composer/composer_test.h"
#include "model/built_in_models.h"
#include "support/locked_keyring.h"
#include "support/press_interval.h"

#include <QSemaphore>
#include <QSignalSpy>

using Step = StandInGateway::Step;

namespace {

class Submit : public ComposerTest {
protected:
    Submit()
    {
        waited(studio.payment.account().refresh());
        payWith(Billing::credits);
        // The chosen model is a copy of the built-in one that also takes images. The original is
        // text-only and serves as the second model.
        FalModel editor = builtIn().fluxSchnell;
        editor.id = "somebody/edit";
        editor.imageInput = {FalModel::ImageInput::Kind::list, "image_urls", false};
        addModel(editor);
        state.models().chooseOnly(model(editor.id));
    }
    // Lets the queued work come to its end while the fixture's parts still exist.
    ~Submit() override { studio.runUntilIdle(); }

    void payWith(Billing billing) { studio.payment.billing().setPicked(billing); }
    void type(const QString &text) { state.updateLiveDraft(text); }
    void press()
    {
        submit.run();
        Studio::runUntil([this] { return !submit.busy(); });
    }
    QList<GenerationRequest> queued() const // the newest first
    {
        QList<GenerationRequest> requests;
        for (const GenerationJob *job : store.tables().jobs.rows())
            requests.append(*requestOf(*store.library(), *job));
        return requests;
    }
    QString message() const { return state.message().value_or(QString()); }

    // Makes clips, of a length of its own choice unless it is told one.
    static FalModel clipMaker(const QString &id)
    {
        FalModel model = builtIn().fluxSchnell;
        model.id = id;
        model.output = MediaType::video;
        model.settings = {{.field = "duration", .label = "Duration", .values = {"auto", "6", "10"}, .defaultValue = "auto"}};
        return model;
    }

    SubmitViewModel &submit = *composer.submit();
};

} // namespace

TEST_F(Submit, BuysOnceHoweverOftenItIsPressed)
{
    const QUuid projectID = addProject("Campaign");
    state.setProjectID(projectID);
    attach({addItem()});
    services.state.setMode({WorkspaceMode::searchResults});
    type("A fox in snow");
    // The loop doesn't wait, so the later presses come while the first order is still under way.
    for (int i = 0; i < 5; ++i)
        submit.run();
    Studio::runUntil([this] { return !submit.busy(); });
    submit.press(); // the prompt is empty, so it only gets the keyboard

    ASSERT_EQ(queued().size(), 1);
    EXPECT_EQ(queued().first().prompt, "A fox in snow");
    EXPECT_EQ(queued().first().referenceIDs.size(), 1);
    EXPECT_EQ(message(), "Queued · outputs will be saved in Campaign.");
    EXPECT_EQ(state.text(), "");
    EXPECT_TRUE(state.request().referenceIDs.isEmpty());
    EXPECT_FALSE(state.request().referenceBindings);
    // The prompt and the references go with the order; the project stays for the next one, and the
    // gallery turns to it.
    EXPECT_EQ(state.projectID(), projectID);
    EXPECT_EQ(services.state.filter().location, Place(projectID));
    EXPECT_EQ(services.state.mode().kind, WorkspaceMode::gallery);
}

// The price has risen since the button told it. The first press is refused for that, and whoever presses twice by habit hasn't
// read it yet.
TEST_F(Submit, BuysAtNoPriceThatNobodyHasRead)
{
    const QString dear = "somebody/edit", other = "fal-ai/flux/schnell";
    const QString refusal = "This takes 400 credits now. Order it again if that is all right.";
    BillingState &billing = studio.payment.billing();
    billing.orderPatience = std::chrono::minutes(1);
    // Both prices are read first, so there is an old one to compare with when the gateway's
    // changes.
    waited(billing.refresh({dear, other}));
    gateway.setPrice(dear, QJsonObject{{"credits", 400}});
    // Takes the clock 301 seconds on, so that the price read above has aged by the time of the
    // press.
    studio.secondsAhead += 301;
    type("A fox");
    // While this interval is in force, a second press counts as made by habit and must not buy
    // either. The optional lets emplace() end one interval before the next begins.
    std::optional<PressInterval> interval(PressInterval::always);
    press();
    EXPECT_EQ(message(), refusal);
    press();
    EXPECT_EQ(message(), refusal);
    EXPECT_TRUE(queued().isEmpty());

    state.models().chooseOnly(model(other)); // whose price hasn't changed
    // Bought at once, though the interval is still in force: the refusal was about the other
    // model's price.
    press();
    ASSERT_EQ(queued().size(), 1);
    EXPECT_EQ(queued().first().model, other);

    state.models().chooseOnly(model(dear));
    gateway.setPrice(dear, QJsonObject{{"credits", 500}});
    studio.secondsAhead += 301;
    type("A hare");
    interval.emplace(100);
    press();
    EXPECT_EQ(message(), "This takes 500 credits now. Order it again if that is all right.");
    interval.emplace(PressInterval::always); // a pause that began anew now would never end
    // Presses over and over. The order goes through only if these presses don't start the pause
    // again that the refusal began.
    EXPECT_TRUE(soon([&] {
        press();
        return queued().size() == 2;
    })) << "however often it is pressed meanwhile";
    EXPECT_EQ(queued().first().prompt, "A hare");
}

TEST_F(Submit, MakesNoOtherAngleOrVariationOfNothing)
{
    attach({addItem()});
    state.edit([](GenerationRequest &request) {
        request.shot = "Low Angle";
        request.variance = "bold";
        request.storyShot = QUuid::createUuid();
    });
    // The first order uses up the angle and the variation; the second, typed afresh, has neither.
    // last() is the older one.
    for (const char *prompt : {"A fox", "A hare"}) {
        type(prompt);
        press();
    }
    ASSERT_EQ(queued().size(), 2);
    EXPECT_FALSE(queued().last().storyShot) << "a shot of a film gets only what is ordered for it";
    EXPECT_EQ(queued().last().shot, "Low Angle");
    EXPECT_EQ(queued().last().variance, "bold");
    EXPECT_FALSE(queued().first().shot || queued().first().variance);
}

TEST_F(Submit, ARefusalCostsNothingAndKeepsWhatWasSetUp)
{
    const QUuid gone = QUuid::createUuid();
    // Each case spoils one thing and names the answer. The sign-out comes last because the loop
    // doesn't sign in again.
    const std::pair<std::function<void()>, const char *> cases[] = {
        {[&] { state.setSeedText("-1"); }, "The seed must be a non-negative whole number."},
        {[&] { state.setSeedText(" 12"); }, "The seed must be a non-negative whole number."},
        {[&] { state.setSeedText("1.5"); }, "The seed must be a non-negative whole number."},
        {[&] { state.setProjectID(gone); }, "Destination project is unavailable."},
        {[&] { state.models().selectModel(state.models().chosenModels().first(), false); },
            "Select at least one available model."},
        {[&] {
             gateway.setAccount(StandInGateway::token(), 0);
             waited(studio.payment.gateway().saveToken({}));
         },
            "Sign in under Settings → Account to pay with Pelora Credits."},
    };
    for (const auto &[spoil, refusal] : cases) {
        state.reset();
        // The project and the model are set again by hand, as earlier cases may have spoiled them.
        state.setProjectID({});
        state.models().chooseOnly(model("somebody/edit"));
        type("A fox");
        attach({addItem()});
        spoil();
        // Taken after the spoiling and before the press, so that the comparison shows what the
        // refusal itself changed, which must be nothing.
        const SavedComposer before = state.saved();
        press();
        EXPECT_EQ(message(), refusal);
        EXPECT_TRUE(state.isError());
        EXPECT_TRUE(state.saved() == before) << refusal;
        EXPECT_TRUE(queued().isEmpty()) << refusal;
    }
    QCoreApplication::processEvents();
    EXPECT_TRUE(composer.notices()->answers()) << "The link to the account tells it already.";
}

// The line about it above the prompt is enough.
TEST_F(Submit, ARefusalIsToldOnce)
{
    type("A fox");
    attach({addItem()});
    state.setSeedText("-1");
    press();
    EXPECT_FALSE(composer.notices()->answers());

    state.setSeedText({});
    state.models().chooseOnly(model(builtIn().fluxSchnell.id));
    press();
    // An image is still attached, and this model takes none. The notices say so themselves, so
    // they answer for the refusal.
    EXPECT_TRUE(message().endsWith(" is text-only. Choose a model that accepts images to use references."));
    EXPECT_TRUE(composer.notices()->answers());
    EXPECT_EQ(composer.notices()->notices().last().symbol, "exclamationmark.circle");
}

TEST_F(Submit, ARefusalGoesWithItsCause)
{
    const std::pair<std::function<void()>, std::function<void()>> cases[] = {
        {[&] { state.setSeedText("-1"); }, [&] { state.setSeedText("1"); }},
        {[&] { state.setProjectID(QUuid::createUuid()); }, [&] { state.setProjectID({}); }},
        {[&] { state.models().selectModel(state.models().chosenModels().first(), false); },
            [&] { state.models().chooseOnly(model("somebody/edit")); }},
        {[&] { waited(studio.payment.gateway().saveToken({})); },
            [&] { waited(studio.payment.gateway().saveToken(StandInGateway::token(), QUrl(gateway.address()))); }},
    };
    for (const auto &[spoil, mend] : cases) {
        type("A fox");
        spoil();
        press();
        EXPECT_TRUE(state.isError() && state.message());
        QCoreApplication::processEvents();
        EXPECT_TRUE(state.message()) << "nothing has changed";
        mend();
        EXPECT_TRUE(soon([&] { return !state.message(); })) << message().toStdString();
    }
    // What has failed elsewhere isn't about the request.
    state.reportError("The picture can't be read.");
    state.setSeedText("2");
    EXPECT_TRUE(state.message());
}

TEST_F(Submit, SendsTheLengthThatCreditsWerePricedFor)
{
    addModel(clipMaker("somebody/clip"));
    state.models().chooseOnly(model("somebody/clip"));
    type("A fox");
    press();
    ASSERT_EQ(queued().size(), 1);
    // Auto can't be priced beforehand, so with credits the first fixed length, 6, is sent. If the
    // options were missing, value_or() would give an empty text to compare instead of reading an
    // unset optional.
    EXPECT_EQ(queued().first().options.value_or(QMap<QString, QString>()).value("duration"), "6");

    // With the own key the model chooses, as the bar shows.
    payWith(Billing::ownKey);
    type("A fox");
    press();
    ASSERT_EQ(queued().size(), 2);
    EXPECT_FALSE(queued().first().options);
}

TEST_F(Submit, AsksBeforeItSpendsMoreThan500Credits)
{
    // Sets the price and waits until the button shows it, so the order that follows isn't refused
    // for a price that has risen.
    const auto price = [this](int credits) {
        gateway.setPrice(state.request().model, QJsonObject{{"credits", credits}});
        Q_EMIT studio.payment.gateway().changed(); // it forgets the old price
        Studio::runUntil([&] { return submit.cost() == u"%1 credits"_s.arg(credits); });
    };
    type("A fox");
    price(500);
    press();
    EXPECT_EQ(queued().size(), 1);

    type("A fox");
    price(501);
    submit.run();
    EXPECT_TRUE(services.alerts.asking());
    EXPECT_EQ(services.alerts.question().title, "Use 501 credits?");
    EXPECT_EQ(services.alerts.question().message,
        "This request costs more than 500 credits. You have 1,000 credits. A generation that fails costs nothing.");
    EXPECT_EQ(services.alerts.question().answerForReturn(), -1); // a second press must not answer it
    // A second press while the question stands neither answers it nor orders.
    submit.run();
    services.alerts.answer(0);
    EXPECT_FALSE(services.alerts.asking());
    EXPECT_EQ(state.text(), "A fox");
    EXPECT_EQ(queued().size(), 1);

    submit.run();
    state.updateLiveDraft("A fox and a bear"); // whatever comes between isn't what was priced
    services.alerts.answer(1);
    // The second answer finds no question any more, so one order comes of it.
    services.alerts.answer(1);
    EXPECT_EQ(queued().size(), 2);
    EXPECT_EQ(queued().first().prompt, "A fox");
    // Only the text that was priced is ordered and taken away, so the words added meanwhile stay
    // as the next prompt.
    EXPECT_EQ(state.text(), " and a bear");
}

TEST_F(Submit, BuysNothingForMoreCreditsThanTheButtonShowed)
{
    const auto setPrice = [this](int credits) {
        for (const ComparisonModel &chosen : state.models().chosenModels())
            gateway.setPrice(chosen.model.id, QJsonObject{{"credits", credits}});
    };
    const auto comesToShow = [this](const QString &cost) { Studio::runUntil([&] { return submit.cost() == cost; }); };
    studio.payment.billing().orderPatience = std::chrono::minutes(1);
    type("A fox");
    // In the first round selectModel() is called with false and one model is left; in the second
    // there are two, and both costs double: 4 and 450 credits become 8 and 900.
    for (const int models : {1, 2}) {
        state.models().selectModel(model(builtIn().fluxSchnell.id), models == 2);
        setPrice(4);
        Q_EMIT studio.payment.gateway().changed(); // it forgets the price before
        comesToShow(u"%1 credits"_s.arg(4 * models));
        setPrice(450);
        studio.secondsAhead += 301;
        press();
        EXPECT_EQ(message(), u"This takes %1 credits now. Order it again if that is all right."_s.arg(450 * models));
        EXPECT_EQ(state.text(), "A fox");
        EXPECT_TRUE(queued().isEmpty());
        comesToShow(u"%1 credits"_s.arg(450 * models));
    }
    submit.run();
    // The button shows 900 by now, so the order isn't refused. Neither model alone costs over 500,
    // but the sum does, and that is what asks.
    EXPECT_EQ(services.alerts.question().title, "Use 900 credits?");
}

TEST_F(Submit, KeepsForTheNextPromptWhatIsAttachedWhileAnOrderWaits)
{
    studio.payment.billing().orderPatience = std::chrono::minutes(1);
    // Held by pointer and copied into the handler, so the semaphore lives as long as the handler
    // does, even past this test's body.
    const auto answers = std::make_shared<QSemaphore>();
    gateway.onAnswer([=](Step step, HttpAnswer &) {
        if (step == Step::Prices)
            answers->acquire();
    });
    const QUuid sent = addItem(), next = addItem("next.png");
    struct Case {
        std::function<void()> change;
        QList<QUuid> left;
        QString text;
    };
    // What is left over: nothing; the picture that wasn't sent; the text beyond the prompt that
    // was sent; and the same picture, once it has been put in anew as the start of other work.
    const Case cases[] = {
        {[] {}, {}, ""},
        {[&] {
             attach({sent, next});
         },
            {next}, ""},
        {[&] { type("A fox and a bear"); }, {}, " and a bear"},
        {[&] { composer.workFromItem().compose(sent, RelationshipType::referenceFor); }, {sent}, ""},
    };
    for (const auto &[change, left, text] : cases) {
        state.reset();
        state.models().chooseOnly(model("somebody/edit"));
        type("A fox");
        attach({sent});
        // Without a known price the order has to ask, and so waits at the semaphore.
        Q_EMIT studio.payment.gateway().changed(); // it forgets the price
        const qsizetype before = queued().size();
        submit.run();
        submit.run();
        EXPECT_TRUE(submit.busy());
        change();
        // More permits than needed let the order through; the rest are taken back at the end of
        // the round, or the next order wouldn't wait.
        answers->release(10);
        Studio::runUntil([&] { return !submit.busy(); });
        ASSERT_EQ(queued().size(), before + 1) << message().toStdString();
        EXPECT_EQ(queued().first().referenceIDs, QList{sent});
        EXPECT_EQ(state.request().referenceIDs, left);
        EXPECT_EQ(state.text(), text);
        answers->acquire(answers->available());
    }
    // Leaves enough permits for questions about prices that may still come while the fixture is
    // taken down.
    answers->release(1000);
}

TEST_F(Submit, OpensTheContactSheetOfAComparison)
{
    state.models().selectModel(model(builtIn().fluxSchnell.id), true);
    EXPECT_EQ(submit.title(), "Generate & Compare");
    state.setSeedText("12");
    type("A fox");
    press();
    ASSERT_EQ(queued().size(), 2);
    // One order makes a job per model, and the shared ID is what the contact sheet opens by.
    EXPECT_TRUE(queued()[0].comparisonID);
    EXPECT_EQ(queued()[0].comparisonID, queued()[1].comparisonID);
    EXPECT_NE(queued()[0].model, queued()[1].model);
    EXPECT_EQ(queued()[1].seed, 12);
    EXPECT_EQ(services.state.mode().sheet, (ContactSheetSource{ContactSheetSource::batch, {*queued()[0].comparisonID}}));
    EXPECT_EQ(state.models().selectedModels().size(), 2);
}

TEST_F(Submit, SendsNothingToTheModelBefore)
{
    payWith(Billing::ownKey);
    using ProviderStep = QueueProvider::Step;
    QSemaphore answers;
    // Holds back the model's description, without which the picked model can't be ordered.
    provider.onAnswer([&](ProviderStep step, HttpAnswer &) {
        if (step == ProviderStep::Document)
            answers.acquire();
    });
    ModelPickerViewModel &picker = *composer.models()->picker();
    picker.openAt("text-to-video");
    picker.choose("fal.ai:fal-ai/veo3.1");
    picker.setOpen(false); // or it would add the others, too
    type("Waves at night");
    press();
    // While the description is awaited, neither the model picked nor the one before it is bought,
    // and no cost is shown.
    EXPECT_TRUE(queued().isEmpty());
    EXPECT_EQ(submit.cost(), "") << "that of another model";
    answers.release(1000);
    Studio::runUntil([this] { return !submit.isWaiting(); });
    press();
    ASSERT_EQ(queued().size(), 1);
    EXPECT_EQ(queued().first().model, "fal-ai/veo3.1");

    // Now the description can't be had. The request must keep the model it had, and the message
    // must tell the reason.
    provider.onAnswer([](ProviderStep step, HttpAnswer &answer) {
        if (step == ProviderStep::Document)
            answer = {.status = 500};
    });
    picker.choose("fal.ai:fal-ai/veo3.1/fast");
    Studio::runUntil([this] { return !submit.isWaiting(); });
    EXPECT_TRUE(state.isError());
    EXPECT_TRUE(message().startsWith("Could not read Veo 3.1 Fast's settings: ")) << message().toStdString();
    EXPECT_EQ(state.request().model, "fal-ai/veo3.1");
}

TEST(SubmitWithALockedKeyring, SendsWhatStoodThereWhenItWasPressed)
{
    const WorkspaceFolder folder;
    QueueProvider provider;
    Outside outside = standIns(provider.hosts(), {});
    LockedKeyring keyring(outside);
    Services services(folder.filePath("settings"));
    Payment payment(services.shell, outside);
    Jobs jobs(services.shell, payment);
    Gallery gallery(services.shell, payment.billing(), jobs);
    Assistant assistant(services.shell, payment);
    Composer composer(services.shell, payment, assistant, gallery, jobs);
    SubmitViewModel &submit = *composer.submit();
    waited(services.workspaces.openWorkspace(folder.filePath("Pelora")));

    composer.state().updateLiveDraft("A fox");
    submit.run();
    submit.run();
    EXPECT_TRUE(submit.busy());
    // The text grows while the order waits for the keyring. The order keeps "A fox", and only that
    // beginning is cut off afterwards, which leaves "A cat".
    composer.state().updateLiveDraft("A foxA cat");
    submit.run();
    keyring.unlock();
    Studio::runUntil([&] { return !submit.busy() && !services.store.isBusy(); });

    ASSERT_EQ(provider.jobs().size(), 1);
    EXPECT_EQ(provider.jobs().first().input["prompt"], "A fox");
    EXPECT_EQ(composer.state().text(), "A cat");
}
