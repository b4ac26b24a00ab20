// A film whose stills and clips are made while the application is killed at any moment. After the next start, one press for each
// kind makes what is missing, and all of it is paid once.

#include "film.h"
#include "jobs/world.h"
#include "store/lookups.h"
#include "storyboards/shot_orders.h"

#include <gtest/gtest.h>

// One life of the application. With a number, it is killed when the library has changed so often.
TEST(JobProcess, MakesAFilm)
{
    const QStringList arguments = QCoreApplication::arguments();
    Studio studio(arguments[1], {QUrl(arguments[2]), QUrl(arguments[3]), QUrl(arguments[4])}, arguments[5]);
    LibraryStore &store = studio.store;
    waited(studio.payment.account().refresh());
    studio.payment.billing().setPicked(*fromRawText<Billing>(arguments[6]));
    waited(store.openWorkspace(arguments[1] + u"/Pelora"_s));
    const QUuid filmID = addFilm(studio.services, studio.payment);
    ShotOrders shots(studio.services.shell, studio.payment, studio.jobs, [](const QUuid &) { return false; });

    int changesLeft = arguments.size() > 7 ? arguments[7].toInt() : -1;
    QObject::connect(&store, &LibraryStore::changed, &shots, [&] {
        if (changesLeft-- == 0)
            raise(SIGKILL);
    });
    bool asked = false;
    for (const ShotPart part : {ShotPart::still, ShotPart::clip}) {
        const auto isBegun = [&] { return !shots.isBeginning(filmID); };
        shots.place({filmID, part}, u"Make"_s);
        Studio::runUntil(isBegun);
        if (studio.services.alerts.asking()) {
            asked = true;
            studio.services.alerts.answer(1);
            Studio::runUntil(isBegun);
        }
        studio.runUntilIdle();
    }
    const ClipSequence &film = *store.tables().sequences.record(filmID);
    QJsonObject report{{"asked", asked}, {"problem", shots.problem(filmID)}, {"assets", store.tables().assets.rows().size()},
        {"plays", film.clips().size()}};
    int complete = 0;
    const Storyboard plan = *film.storyboard();
    for (const StoryShot &shot : plan.shots)
        complete += still(store.tables(), shot) && clip(store.tables(), shot);
    report.insert(u"complete", complete);
    printf("\n%s\n", jsonText(report).constData());
    fflush(stdout);
    _exit(0);
}

namespace {

struct Share {
    const char *name;
    bool atServer; // before a reply, or after a change of the library
    bool credits;
    int first;
};

class FilmRoad : public testing::TestWithParam<Share> { };

} // namespace

TEST_P(FilmRoad, EndsWithEveryShotMadeAndPaidOnce)
{
    const Share &share = GetParam();
    constexpr int every = 6;
    int struck = 0;
    for (int step = share.first;; step += every, ++struck) {
        World world({QCoreApplication::applicationFilePath(), u"--gtest_filter=JobProcess.MakesAFilm"_s}, picturesAndClips);
        world.answersLeft = step;
        world.losing = world.killing = share.atServer;
        const QJsonObject first = world.live(share.credits, share.atServer ? QStringList() : QStringList{QString::number(step)});
        if (!first.isEmpty())
            break;
        world.losing = false;
        const QJsonObject second = world.live(share.credits);
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << jsonText(second).constData());
        EXPECT_EQ(second["complete"], 2);
        EXPECT_EQ(second["plays"], 2);
        EXPECT_EQ(second["assets"], 4);
        const bool asked = second["asked"].toBool();
        EXPECT_FALSE(asked && share.credits);
        EXPECT_TRUE(world.bought() == 4 || (asked && world.bought() <= 6)) << world.bought(); // two are sent at a time
        if (HasFailure())
            break;
    }
    EXPECT_GE(struck, 4) << "it wasn't killed";
}

INSTANTIATE_TEST_SUITE_P(Killed, FilmRoad,
    testing::Values(Share{"AfterAChangeOwnKey", false, false, 1}, Share{"AfterAChangeCredits", false, true, 3},
        Share{"BeforeAReplyOwnKey", true, false, 2}, Share{"BeforeAReplyCredits", true, true, 0}),
    [](const auto &info) { return info.param.name; });
