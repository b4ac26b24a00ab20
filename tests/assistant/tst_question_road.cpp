// The review of a picture while the application is killed before any reply. Once its question is accepted, the next start finds
// the answer, keeps the review, and knows what it has cost. Else the user asks again.

#include "assistant/assistant.h"
#include "billing/payment.h"
#include "jobs/world.h"
#include "shell/services.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QImage>

#include <gtest/gtest.h>

static QList<ModelOutput> review(const QString &, const QJsonObject &)
{
    return {ModelOutput::answer(uR"({"verdict": "Usable.", "issues": ["Six fingers"]})"_s)};
}

// One life of the application. It fetches what it finds, and asks if there is still no review.
TEST(JobProcess, ReviewsAPicture)
{
    // The arguments are the folder that outlives each process, three addresses of the provider,
    // the address of the gateway, and the payer.
    const QStringList arguments = QCoreApplication::arguments();
    Services services(arguments[1] + u"/settings"_s);
    LibraryStore &store = services.store;
    Payment payment(services.shell, standIns({QUrl(arguments[2]), QUrl(arguments[3]), QUrl(arguments[4])}, arguments[5]));
    waited(payment.account().refresh());
    payment.billing().setPicked(*fromRawText<Billing>(arguments[6]));
    FalAssistant assistant(services.shell, payment);
    ImageReviews reviews(services.shell, payment.billing(), assistant);
    waited(store.openWorkspace(arguments[1] + u"/Pelora"_s));
    // Only a question with a purchase can be fetched. One without it would never close by itself,
    // so this life doesn't wait for it.
    const auto isOpen = [](const AcceptedQuestion &question) { return !question.purchase.isEmpty(); };
    runUntil([&] { return !store.isBusy() && std::ranges::none_of(AcceptedQuestion::in(store.library()->workspace()), isOpen); });
    // A life that finds the picture of an earlier one uses that, and doesn't add a second.
    if (store.tables().assets.rows().isEmpty()) {
        const auto file = u"Inbox/imported/hand.png"_s;
        QImage(8, 8, QImage::Format_RGB32).save(store.library()->workspace().absolute(file));
        const Asset picture({}, MediaType::image, file, u"hand"_s, {});
        store.library()->edit([&](Edit &edit) { edit.insert(picture); });
    }
    if (store.analyses().entries.isEmpty())
        waited(reviews.review(store.tables().assets.rows().first()->id));
    runUntil([&] { return !store.isBusy() && AcceptedQuestion::in(store.library()->workspace()).isEmpty(); });
    // Everything has to be on disk before the process ends below without any cleaning up.
    waited(store.metadataWritten());
    const QJsonObject report{{"charges", store.extraCharges().entries.size()}, {"reviews", store.analyses().entries.size()}};
    printf("\n%s\n", jsonText(report).constData());
    // _exit() doesn't flush, so without this the report could be lost. It also skips destructors
    // and whatever the test runner would still print.
    fflush(stdout);
    _exit(0);
}

class QuestionRoad : public testing::TestWithParam<bool> { };

// Each step has a fresh world that lets one more answer through before it kills the first life.
// The second life, with nothing lost, must end with one review and one charge. The loop ends once
// a first life gets as far as its report, because then the fault came too late to strike.
TEST_P(QuestionRoad, EndsWithTheAnswerAndItsCharge)
{
    const bool credits = GetParam();
    int boughtTwice = 0;
    int step = 0;
    for (;; ++step) {
        World world({QCoreApplication::applicationFilePath(), u"--gtest_filter=JobProcess.ReviewsAPicture"_s}, review);
        world.answersLeft = step;
        world.losing = world.killing = true;
        if (!world.live(credits).isEmpty())
            break;
        world.losing = false;
        const QJsonObject second = world.live(credits);
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << jsonText(second).constData());
        EXPECT_EQ(second["charges"], 1);
        EXPECT_EQ(second["reviews"], 1);
        // Adds nothing when the question was bought once, and 1 when the second life had to buy it
        // again.
        boughtTwice += world.bought() - 1;
    }
    // Guards against a run in which hardly any life was killed, which would prove nothing.
    EXPECT_GE(step, 4) << "the faults didn't strike";
    EXPECT_EQ(boughtTwice, credits ? 0 : 1) << "only the provider knows no repeat, and only before it has answered";
}

INSTANTIATE_TEST_SUITE_P(
    Killed, QuestionRoad, testing::Bool(), [](const auto &info) { return info.param ? "WithCredits" : "WithOwnKey"; });
