#include "assistant/fal_assistant.h"
#include "billing/payment.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "support/full_disk.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

#include <QImage>

#include <filesystem>

namespace {

using Progress = FalAssistant::Progress;
using ProviderStep = QueueProvider::Step;
using GatewayStep = StandInGateway::Step;

// The language model answers what a test has told it to.
class AssistantTest : public testing::Test {
protected:
    // The account is known and a workspace is open before a test begins. Tests that leave this
    // workspace come back to it by the same path.
    AssistantTest()
    {
        waited(payment.account().refresh());
        waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    }

    void payWith(Billing billing) { payment.billing().setPicked(billing); }

    // Runs up to its first wait as soon as it is called, so a test can have several questions
    // under way at once. An error comes back as text with "! " in front, which tells it from an
    // answer.
    QCoro::Task<std::string> asked()
    {
        // The copy lives as long as the coroutine, so a test may change the member while this
        // question is still waiting.
        const FalAssistant::Question sent = question;
        try {
            const FalAssistant::Reply reply = co_await assistant.ask(sent);
            co_return reply.text.toStdString();
        } catch (const PeloraError &error) {
            co_return "! " + error.message().toStdString();
        }
    }
    std::string ask() { return waited(asked()); }

    // As after a restart.
    void reopen()
    {
        waited(services.store.openWorkspace(folder.filePath(u"Other"_s)));
        // Charges belong to a workspace, so none may show here. What is seen after the return has
        // therefore been loaded anew.
        EXPECT_TRUE(charges().isEmpty());
        waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    }
    // Its answer will be paid for, and is there as soon as somebody asks for it.
    void askInVain()
    {
        // This short patience is not put back, so it also holds for what the test asks afterwards.
        assistant.patience.answering = 5;
        provider.hold(true);
        gateway.holdAt(u"running"_s);
        EXPECT_EQ(ask(), "! The assistant is taking too long. Try again.");
        provider.hold(false);
        gateway.holdAt({});
    }

    // How often the model has worked, for either payer.
    qsizetype purchases() const { return provider.jobs().size() + gateway.operations().size(); }
    const QList<ExtraCharge> &charges() const { return services.store.extraCharges().entries; }

    // The model function reads this at each job, so a test can change the answer midway. The
    // blanks at both ends show that a reply is passed on untrimmed.
    QString text = u" A red fox at dawn. "_s;
    QueueProvider::Model model = [this](const QString &, const QJsonObject &) { return QList{ModelOutput::answer(text)}; };
    WorkspaceFolder folder;
    QueueProvider provider{model};
    StandInGateway gateway{model};
    Services services{folder.filePath(u"settings"_s)};
    Payment payment{services.shell, standIns(provider.hosts(), gateway.address())};
    FalAssistant assistant{services.shell, payment};
    // Tests send this unchanged when they mean to ask the same again.
    FalAssistant::Question question{.system = u"Rewrite it."_s,
        .message = u"a fox"_s,
        .title = u"Improve"_s,
        .detail = u"What it was about"_s,
        .projectID = QUuid::createUuid()};
};

const auto nothing = "! The assistant returned nothing.";

} // namespace

// By key, the charge has a price in dollars and no credits. With credits it has both, and 2
// credits are recorded as 0.02 dollars, so one credit counts as one cent. Adding a picture also
// moves the question from the router to its vision model.
TEST_F(AssistantTest, AnswersAndRecordsWhatItCost)
{
    payWith(Billing::ownKey);
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    const QJsonObject sent = provider.jobs().first().input;
    // The whole object is compared, so a parameter too many fails as surely as one too few.
    const QJsonObject expected{{"prompt", "a fox"}, {"system_prompt", "Rewrite it."}, {"model", "google/gemini-3.8-flash"},
        {"temperature", 0.4}, {"reasoning", true}};
    EXPECT_EQ(sent, expected);
    EXPECT_EQ(provider.jobs().first().model, u"openrouter/router");
    // Stops the test if nothing was recorded, since first() needs an entry.
    ASSERT_EQ(charges().size(), 1);
    const ExtraCharge byKey = charges().first();
    EXPECT_EQ(byKey.title, u"Improve");
    EXPECT_EQ(byKey.detail, u"What it was about");
    EXPECT_EQ(byKey.projectID, question.projectID);
    EXPECT_EQ(byKey.provider, u"fal.ai");
    EXPECT_EQ(byKey.basis, u"falUsage");
    EXPECT_EQ(byKey.usd, QueueProvider::answerPrice);
    EXPECT_EQ(byKey.credits, std::nullopt);

    payWith(Billing::credits);
    gateway.setPrice(u"openrouter/router/vision"_s, QJsonObject{{"credits", 2}});
    question.picture = folder.filePath(u"fox.png"_s);
    QImage(8, 8, QImage::Format_RGB32).save(question.picture);
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    const StandInGateway::Operation operation = gateway.operations().first();
    EXPECT_EQ(operation.model, u"openrouter/router/vision");
    EXPECT_EQ(operation.feature, u"analyze");
    // keys() gives the names sorted. Unlike the question by key, this one has neither model,
    // temperature nor reasoning in its input.
    EXPECT_EQ(operation.input.keys(), QStringList({"image_urls", "prompt", "system_prompt"}));
    // The input holds an address instead of the picture. The PNG signature shows that the content
    // of the file arrived there.
    EXPECT_TRUE(gateway.uploaded(operation.input[u"image_urls"][0].toString()).startsWith("\x89PNG"));
    ASSERT_EQ(charges().size(), 2);
    EXPECT_EQ(charges().last().provider, u"Pelora Credits");
    EXPECT_EQ(charges().last().credits, 2);
    EXPECT_EQ(charges().last().usd, 0.02);
}

// Dollars are rounded to four places, so 0.0005595 becomes 0.0006, while 0.00003 would round to
// zero and is shown as less than 0.0001. Once credits are known they are named instead of dollars.
// Without any cost there is no text at all, which differs from an empty one.
TEST_F(AssistantTest, SaysWhatAnAnswerHasCost)
{
    using Reply = FalAssistant::Reply;
    EXPECT_EQ((Reply{{}, 0.0005595, {}}).costText(), u"≈ $0.0006"_s);
    EXPECT_EQ((Reply{{}, 0.00003, {}}).costText(), u"< $0.0001"_s);
    EXPECT_EQ((Reply{{}, 0.01, 1}).costText(), u"1 credit"_s);
    EXPECT_EQ((Reply{{}, 0.005, 0.5}).costText(), u"0 credits"_s);
    EXPECT_EQ(Reply().costText(), std::nullopt);
}

// What can't be used is paid for all the same.
TEST_F(AssistantTest, RecordsAnswersThatFail)
{
    // A blank output, a partial one, and one that comes with an error: each reports a cost of 0.5,
    // and that must be recorded although the caller gets only an error.
    const std::pair<QJsonObject, std::string> replies[] = {
        {{{"output", " \n"}, {"usage", QJsonObject{{"cost", 0.5}}}}, nothing},
        {{{"output", "A red"}, {"partial", true}, {"usage", QJsonObject{{"cost", 0.5}}}}, nothing},
        {{{"output", "A red"}, {"error", "Out of words."}, {"usage", QJsonObject{{"cost", 0.5}}}}, "! Out of words."},
    };
    payWith(Billing::ownKey);
    for (const auto &[reply, told] : replies) {
        // Only the body of the result is replaced. Submission and status run as usual, so there is
        // a real job behind each failure.
        provider.onAnswer([reply](ProviderStep step, HttpAnswer &answer) {
            if (step == ProviderStep::Result)
                answer.body = jsonText(reply);
        });
        EXPECT_EQ(ask(), told);
        EXPECT_EQ(charges().last().usd, 0.5);
    }
    EXPECT_EQ(charges().size(), 3);
    EXPECT_EQ(provider.jobs().size(), 3); // each was final, so the next was a new question

    payWith(Billing::credits);
    // The handler above belongs to the provider and doesn't reach the gateway, so here the model
    // itself has to give the blank answer.
    text = u"\n"_s;
    EXPECT_EQ(ask(), nothing);
    EXPECT_EQ(charges().last().credits, 4);
}

TEST_F(AssistantTest, PaysOnceForWhoeverAsksMeanwhile)
{
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        const qsizetype before = charges().size();
        // This question and the next are left running while ask() puts the same one a third time.
        // All three get the answer, from one purchase.
        const auto first = asked();
        EXPECT_TRUE(services.store.isBusy());
        const auto second = asked();
        EXPECT_EQ(ask(), " A red fox at dawn. ");
        EXPECT_TRUE(soon([&] { return first.isReady() && second.isReady(); }));
        EXPECT_EQ(purchases(), before + 1);
        EXPECT_EQ(charges().size(), before + 1);
        // The question has to be finished with before the next round changes the payer.
        EXPECT_TRUE(soon([&] { return !services.store.isBusy(); }));
    }
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    EXPECT_EQ(purchases(), 3); // what was answered is a new question
}

// The network fails at one step until the question has failed, and is there again for the next try.
TEST_F(AssistantTest, GoesOnWithAQuestionThatWasPaidFor)
{
    payWith(Billing::ownKey);
    // In both cases the job has been submitted before the failure. The second try must find it, so
    // the two tries together add one job and one charge.
    for (const ProviderStep lost : {ProviderStep::Status, ProviderStep::Result}) {
        const qsizetype before = provider.jobs().size();
        provider.onAnswer([lost](ProviderStep step, HttpAnswer &answer) {
            if (step == lost)
                answer = {.status = 503};
        });
        EXPECT_TRUE(ask().starts_with("! "));
        provider.onAnswer({});
        EXPECT_EQ(ask(), " A red fox at dawn. ");
        EXPECT_EQ(provider.jobs().size(), before + 1);
        EXPECT_EQ(charges().size(), before + 1);
    }

    payWith(Billing::credits);
    const qsizetype before = charges().size();
    // Nothing is put right between these two failures. The same question is thus tried three
    // times, losing first the reply to its submission and then its status, and is still charged
    // once.
    for (const GatewayStep lost : {GatewayStep::Submit, GatewayStep::Status}) {
        gateway.onAnswer([lost](GatewayStep step, HttpAnswer &answer) {
            if (step == lost)
                answer = {.status = 503};
        });
        EXPECT_TRUE(ask().starts_with("! "));
    }
    gateway.onAnswer({});
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    EXPECT_EQ(gateway.charges(), 1);
    EXPECT_EQ(charges().size(), before + 1);
}

TEST_F(AssistantTest, GoesOnWithAQuestionAfterTheUserHasSignedInAnew)
{
    payWith(Billing::credits);
    gateway.onAnswer([](GatewayStep step, HttpAnswer &answer) {
        if (step == GatewayStep::Status)
            answer = {.status = 503};
    });
    EXPECT_TRUE(ask().starts_with("! "));
    gateway.onAnswer({});
    waited(payment.signIn().signOut());
    // The order is needed: start() has the link mailed that complete() then redeems, and the
    // account is read anew before the payer is picked again.
    waited(payment.signIn().start(u"you@example.com"_s));
    waited(payment.signIn().complete(gateway.mailedLink()));
    waited(payment.account().refresh());
    payWith(Billing::credits);
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    // One operation in all means that the second try went on with the first one's purchase,
    // although the user has signed out in between.
    EXPECT_EQ(gateway.operations().size(), 1);
}

// A 502 in reply to the submission leaves open whether the job was taken on. Here the provider has
// it, so the message must admit the doubt, and the assistant must not submit again by itself.
TEST_F(AssistantTest, SaysWhenNobodyKnowsWhetherTheProviderWasAsked)
{
    payWith(Billing::ownKey);
    provider.onAnswer([](ProviderStep step, HttpAnswer &answer) {
        if (step == ProviderStep::Submit)
            answer = {.status = 502};
    });
    EXPECT_NE(ask().find("may have"), std::string::npos);
    EXPECT_EQ(provider.jobs().size(), 1);
}

// Each round asks three times but buys twice. The first two share one request, which is taken back
// when patience ends in the queue, and the third gets a new one. Only that one costs anything, so
// there is one charge for each payer.
TEST_F(AssistantTest, WaitsBehindOtherRequestsAndIsTakenBack)
{
    assistant.patience.waiting = 20;
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        const qsizetype before = purchases();
        provider.holdInQueue(true);
        gateway.holdAt(u"queued"_s);
        const auto first = asked();
        EXPECT_TRUE(soon([&] { return assistant.progress(question.title) == Progress::Waiting; }));
        EXPECT_EQ(ask(), "! The assistant is taking too long. Try again.");
        // Progress is looked up by the title of the question, and nothing may stay behind under it
        // after giving up.
        EXPECT_EQ(assistant.progress(question.title), Progress::None);
        EXPECT_TRUE(soon([&] { return first.isReady(); }));

        provider.holdInQueue(false);
        gateway.holdAt({});
        EXPECT_EQ(ask(), " A red fox at dawn. ");
        EXPECT_EQ(purchases(), before + 2); // the first one was free
    }
    EXPECT_EQ(charges().size(), 2);
    EXPECT_EQ(provider.spent(), QueueProvider::answerPrice);
    EXPECT_EQ(gateway.charges(), 1);
}

TEST_F(AssistantTest, TakesBackWhatHasNotBegunAsTheUserQuits)
{
    provider.holdInQueue(true);
    gateway.holdAt(u"queued"_s);
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        const auto asking = asked();
        EXPECT_TRUE(soon([&] { return assistant.progress(question.title) == Progress::Waiting; }));
        // Only emits the signal. The application goes on running, so the test can see what the
        // assistant does about it.
        QMetaObject::invokeMethod(qApp, "aboutToQuit");
        EXPECT_TRUE(soon([&] { return asking.isReady(); }));
    }
    EXPECT_TRUE(provider.jobs().first().cancelled);
    EXPECT_EQ(gateway.held(), 0);
    EXPECT_TRUE(charges().isEmpty());
    // The stored questions are removed a little later than the callers get their answer, so this
    // has to wait.
    runUntil([&] { return AcceptedQuestion::in(services.store.library()->workspace()).isEmpty(); });
}

TEST_F(AssistantTest, GivesUpOnASlowAnswerAndFetchesItLater)
{
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        const qsizetype before = purchases();
        askInVain();
        EXPECT_EQ(ask(), " A red fox at dawn. ");
        EXPECT_EQ(purchases(), before + 1);
    }
}

// The provider denies a job that it knew a moment ago. That isn't taken as proof that the job is
// gone, so the second try fails instead of buying another. Compare the test below in which the
// provider last knew the job two hours ago.
TEST_F(AssistantTest, GivesNothingUpThatTheProviderKnewAWhileAgo)
{
    assistant.patience.answering = 5;
    payWith(Billing::ownKey);
    provider.hold(true);
    EXPECT_TRUE(ask().starts_with("! "));
    provider.hold(false);
    provider.finishAll();
    // jobs() still lists what was submitted, so a second purchase would show as 2.
    provider.forgetJobs();
    EXPECT_TRUE(ask().starts_with("! "));
    EXPECT_EQ(provider.jobs().size(), 1);
}

// What was accepted belongs to its workspace, and is fetched when that opens.
TEST_F(AssistantTest, FetchesAnswersForWhichNobodyWaitsAnyMore)
{
    QStringList late;
    // It returns false, and the answer stays available: the ask() further down still gets it
    // without another purchase.
    assistant.addLateUse([&](const FalAssistant::Question &asked, const FalAssistant::Reply &reply) {
        late.append(asked.title + u":"_s + reply.text);
        return false;
    });
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        late.clear();
        const qsizetype before = charges().size();
        askInVain();
        reopen();
        runUntil([&] { return !late.isEmpty(); });
        // The blank after the colon is the first character of the answer.
        EXPECT_EQ(late, QStringList(u"Improve: A red fox at dawn. "_s));
        EXPECT_EQ(charges().size(), before + 1);
        reopen(); // its charge isn't written again
        EXPECT_EQ(ask(), " A red fox at dawn. ");
        EXPECT_EQ(purchases(), before + 1);
        EXPECT_EQ(charges().size(), before + 1);
        runUntil([&] { return !services.store.isBusy(); });
        // Once a caller has received the answer, nothing of the question is kept in the workspace.
        EXPECT_TRUE(AcceptedQuestion::in(services.store.library()->workspace()).isEmpty());
    }
}

TEST_F(AssistantTest, RecordsAnAnswerThatTheProviderHasForgotten)
{
    payWith(Billing::ownKey);
    assistant.patience.answering = 5;
    provider.hold(true);
    EXPECT_TRUE(ask().starts_with("! "));
    const Folder workspace = services.store.library()->workspace();
    AcceptedQuestion accepted = AcceptedQuestion::in(workspace).first();
    auto job = decodeJson<RemoteHandle>(accepted.purchase);
    // Moves the time at which the provider last knew the job back by 2 * 3600 = 7200 seconds. Only
    // then may the answer be given up for lost.
    job.knownAt = *job.knownAt + -2. * 3600;
    // The changed handle needs a new signature, since a purchase without a valid one isn't fetched
    // when the workspace opens.
    accepted.purchase = signedHandle(job, QueueProvider::key());
    accepted.save(workspace);
    provider.finishAll();
    provider.forgetJobs();
    waited(services.store.openWorkspace(folder.filePath(u"Other"_s)));
    waited(services.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    runUntil([&] { return !charges().isEmpty() && !services.store.isBusy(); });
    // What it cost can't be found out any more. The charge is written without a price, and its
    // note says why.
    EXPECT_EQ(charges().first().usd, std::nullopt);
    EXPECT_EQ(charges().first().note, u"The answer was no longer to be had.");
    EXPECT_EQ(provider.jobs().size(), 1) << "nobody waits, so nothing is bought";
}

TEST_F(AssistantTest, FetchesAnswersOnAnotherComputerWithTheSameKey)
{
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        askInVain();
        // The raw text of the payer names the copy, so the two rounds don't share a folder.
        const QString here = services.store.workspacePath(), copy = folder.filePath(rawText(billing));
        waited(services.store.openWorkspace(folder.filePath(u"Other"_s)));
        QThreadPool::globalInstance()->waitForDone(); // a worker closes the library
        std::filesystem::copy(here.toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive);
        Services others(folder.filePath(u"elsewhere"_s));
        Payment payment(others.shell, standIns(provider.hosts(), gateway.address()));
        const FalAssistant assistant(others.shell, payment);
        waited(others.store.openWorkspace(copy));
        runUntil([&] { return !others.store.extraCharges().entries.isEmpty() && !others.store.isBusy(); });
        EXPECT_EQ(AcceptedQuestion::in(others.store.library()->workspace()).first().reply->text, text);
    }
    // One for each payer. The copies have fetched their answers without buying any.
    EXPECT_EQ(purchases(), 2);
}

// A workspace from elsewhere may hold any question, and name any file of the user's.
TEST_F(AssistantTest, SendsAndFetchesNothingByItselfThatTheUserHasNotOrdered)
{
    // The colours differ, so the uploaded bytes tell which of the two files was sent.
    const auto picture = [this](const QString &name, QRgb color) {
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(color);
        image.save(folder.filePath(name));
        return folder.filePath(name);
    };
    payWith(Billing::ownKey);
    question.picture = picture(u"fox.png"_s, 0xffff8000);
    askInVain();
    const Folder workspace = services.store.library()->workspace();
    const AcceptedQuestion own = AcceptedQuestion::in(workspace).first();
    const auto job = decodeJson<RemoteHandle>(own.purchase);
    // No purchase at all, an unsigned one, one signed with another key, and one for credits
    // without a purchase. None of them may lead to a request when the workspace opens.
    const std::pair<ProviderID, QByteArray> purchases[] = {{ProviderID::fal, {}}, {ProviderID::fal, encodeJson(job)},
        {ProviderID::fal, signedHandle(job, QueueProvider::otherKey())}, {ProviderID::credits, {}}};
    AcceptedQuestion foreign = own;
    foreign.question.picture = picture(u"passport.png"_s, 0xff0000ff);
    for (const auto &[payer, purchase] : purchases) {
        foreign.id = QUuid::createUuid();
        // Made from a new id, this matches no question that the user asks. Further down own.asked
        // takes its place, so that the same question does find the record.
        foreign.asked = uuidText(foreign.id).toLatin1();
        foreign.payer = payer;
        foreign.purchase = purchase;
        foreign.save(workspace);
    }
    reopen();
    runUntil([&] { return !charges().isEmpty() && !services.store.isBusy(); });
    EXPECT_EQ(charges().size(), 1);
    EXPECT_EQ(charges().first().id, own.id);
    EXPECT_EQ(this->purchases(), 1);

    // Once the user asks the same, that is sent, and not what the file says.
    foreign.id = own.id;
    foreign.asked = own.asked;
    // The purchase is still the empty one from the last round of the loop, so there is nothing to
    // fetch and the question has to be bought again.
    foreign.payer = ProviderID::fal;
    foreign.save(workspace);
    reopen();
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    ASSERT_EQ(provider.jobs().size(), 2);
    const auto sent = [this](
                          int number) { return provider.uploaded(provider.jobs()[number].input[u"image_urls"][0].toString()); };
    // Equal bytes mean that the second job got the user's own picture, and not the one named in
    // the stored record.
    EXPECT_EQ(sent(1), sent(0));
}

// Older versions haven't signed what they stored.
TEST_F(AssistantTest, FetchesAnUnsignedAnswerWhenTheSameIsAskedAgain)
{
    payWith(Billing::ownKey);
    askInVain();
    const Folder workspace = services.store.library()->workspace();
    AcceptedQuestion accepted = AcceptedQuestion::in(workspace).first();
    // Decoding and encoding keeps the handle and drops its signature.
    accepted.purchase = encodeJson(decodeJson<RemoteHandle>(accepted.purchase));
    accepted.save(workspace);
    reopen();
    // Asking the same is what permits the fetch, and the count below shows that it was no new
    // purchase.
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    EXPECT_EQ(purchases(), 1);
}

// The gateway has taken the operation, but its reply is cut off. The other workspace holds no
// record of the question, so whatever lets the gateway know the repeat can't depend on the
// workspace.
TEST_F(AssistantTest, SendsCreditsOnceWhenTheReplyWasLostAndTheSameIsAskedInAnotherWorkspace)
{
    payWith(Billing::credits);
    gateway.onAnswer([](GatewayStep step, HttpAnswer &answer) {
        if (step == GatewayStep::Submit)
            answer.cut = HttpAnswer::Cut::BeforeStatus;
    });
    EXPECT_TRUE(ask().starts_with("! "));
    gateway.onAnswer({});
    waited(services.store.openWorkspace(folder.filePath(u"Other"_s)));
    EXPECT_EQ(ask(), " A red fox at dawn. ");
    EXPECT_EQ(purchases(), 1);
}

TEST_F(AssistantTest, AnswersOnAFullDisk)
{
    for (const Billing billing : {Billing::ownKey, Billing::credits}) {
        payWith(billing);
        // The disk is full until the end of the round. Only the answer is checked, and nothing is
        // said about its charge.
        const FullDisk full;
        EXPECT_EQ(ask(), " A red fox at dawn. ");
    }
}

// The number is a price in credits. It shows only when credits pay, and by key the text names no
// amount.
TEST_F(AssistantTest, NamesThePriceOfWhoeverPays)
{
    payWith(Billing::credits);
    EXPECT_EQ(assistant.priceText(2), u"Costs 2 credits.");
    payWith(Billing::ownKey);
    EXPECT_EQ(assistant.priceText(2), u"Costs a fraction of a cent, billed to your fal.ai key.");
}
