// The review of a picture while the application is killed before any reply. Once its question is accepted, the next start finds
// the answer, keeps the review, and knows what it has cost.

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

// One life of the application: the first asks, and each waits until no question is open.
TEST(JobProcess, ReviewsAPicture)
{
    const QStringList arguments = QCoreApplication::arguments();
    Services services(arguments[1] + u"/settings"_s);
    LibraryStore &store = services.store;
    Payment payment(services.shell, standIns({QUrl(arguments[2]), QUrl(arguments[3]), QUrl(arguments[4])}, arguments[5]));
    waited(payment.account().refresh());
    payment.billing().setPicked(*fromRawText<Billing>(arguments[6]));
    FalAssistant assistant(services.shell, payment);
    ImageReviews reviews(services.shell, payment.billing(), assistant);
    waited(store.openWorkspace(arguments[1] + u"/Pelora"_s));
    if (store.tables().assets.rows().isEmpty()) {
        const auto file = u"Inbox/imported/hand.png"_s;
        QImage(8, 8, QImage::Format_RGB32).save(store.library()->workspace().absolute(file));
        const Asset picture({}, MediaType::image, file, u"hand"_s, {});
        waited(reviews.review(store.library()->edit([&](Edit &edit) { return edit.insert(picture)->id; })));
    }
    runUntil([&] { return !store.isBusy() && AcceptedQuestion::in(store.library()->workspace()).isEmpty(); });
    waited(store.metadataWritten());
    const QJsonObject report{{"charges", store.extraCharges().entries.size()}, {"reviews", store.analyses().entries.size()}};
    printf("\n%s\n", jsonText(report).constData());
    fflush(stdout);
    _exit(0);
}

class QuestionRoad : public testing::TestWithParam<bool> { };

TEST_P(QuestionRoad, EndsWithTheAnswerAndItsCharge)
{
    const bool credits = GetParam();
    int answered = 0, unknown = 0;
    for (int step = 0;; ++step) {
        World world({QCoreApplication::applicationFilePath(), u"--gtest_filter=JobProcess.ReviewsAPicture"_s}, review);
        world.answersLeft = step;
        world.losing = world.killing = true;
        if (!world.live(credits).isEmpty())
            break;
        world.losing = false;
        const QJsonObject second = world.live(credits);
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << jsonText(second).constData());
        EXPECT_EQ(second["charges"], second["reviews"]);
        EXPECT_LE(world.bought(), 1);
        answered += second["reviews"].toInt();
        unknown += world.bought() - second["reviews"].toInt();
    }
    EXPECT_GE(answered, 1);
    EXPECT_LE(unknown, 1) << "only who is killed before the question is accepted can't know of it";
}

INSTANTIATE_TEST_SUITE_P(
    Killed, QuestionRoad, testing::Bool(), [](const auto &info) { return info.param ? "WithCredits" : "WithOwnKey"; });
