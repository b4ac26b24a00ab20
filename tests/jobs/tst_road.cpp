// The whole road of a generation in real processes. Whatever happens at whichever step, after the next start and Retry there is
// one result, paid once.

#include "support/faults.h"
#include "world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

enum class Fault { kill, killAtServer, cut, fill, cancel, ignoredCancel, unplug };

QStringList studio()
{
    return {QCoreApplication::applicationDirPath() + "/pelora-job"};
}

// False when the road has no such step.
bool strike(Fault fault, bool credits, int step)
{
    World world(studio());
    world.queue.ignoreCancels(fault == Fault::ignoredCancel);
    const bool cancelled = fault == Fault::cancel || fault == Fault::ignoredCancel;
    QStringList own;
    if (fault == Fault::killAtServer || fault == Fault::cut) {
        world.answersLeft = step;
        world.killing = fault == Fault::killAtServer;
        world.losing = true;
    } else {
        const std::map<Fault, QString> names{{Fault::kill, "kill"}, {Fault::fill, "fill"}, {Fault::cancel, "cancel"},
            {Fault::ignoredCancel, "cancel"}, {Fault::unplug, "unplug"}};
        own = {names.at(fault), QString::number(step)};
    }
    const QJsonObject first = world.live(credits, own);
    const bool struck = first.isEmpty() || first["struck"].toBool() || world.answersLeft < 0;
    world.losing = false;
    const int bought = world.bought();
    EXPECT_LE(bought, 1);

    // Paying the other way now must not buy it again.
    const QJsonObject second = world.live(!credits, fault == Fault::unplug ? QStringList{"unplug", "-1"} : QStringList());
    SCOPED_TRACE(
        testing::Message() << "step " << step << ": " << jsonText(first).constData() << " then " << jsonText(second).constData());
    const QJsonObject found = second["found"].toObject(), left = second["left"].toObject();
    for (const QJsonObject &seen : {first["left"].toObject(), found}) {
        EXPECT_FALSE(seen["free"].toBool() && bought > 0) << "it says that nothing was charged";
        EXPECT_NE(seen["status"], "generating");
        EXPECT_FALSE(seen["paid"].toBool() && seen["charges"].toInt() == 0) << "no report tells of what was paid";
    }
    EXPECT_TRUE(fault != Fault::unplug || found["status"] == "completed") << "it didn't go on when the disk was back";
    const bool warned = found["error"].toString().contains("may charge you for it");
    EXPECT_FALSE(warned && (credits || cancelled));
    EXPECT_TRUE(world.bought() == 1 || (warned && world.bought() == 2)); // what a killed process sent may arrive after its end
    EXPECT_EQ(world.gateway.held(), 0);
    // What was bought for a cancelled job lies in the Trash.
    EXPECT_TRUE(left["status"] == "completed" || (cancelled && left["status"] == "cancelled"));
    for (const char *one : {"assets", "generations", "files"})
        EXPECT_EQ(left[one].toInt(), 1) << one;
    for (const char *none : {"kept", "charges"})
        EXPECT_EQ(left[none].toInt(), 0) << none;
    return struck;
}

// Killed before this reply, and started again when the provider has forgotten the job: its files are still there for whoever
// knows them. False when the road has no such step.
bool comeBackLate(int step)
{
    World world(studio());
    world.answersLeft = step;
    world.losing = world.killing = true;
    const bool struck = world.live(false).isEmpty();
    world.losing = false;
    world.queue.finishAll();
    world.queue.forgetJobs();
    const int bought = world.bought();
    const QJsonObject second = world.live(false, {"late"});
    SCOPED_TRACE(testing::Message() << "step " << step << ": " << jsonText(second).constData());
    const QJsonObject found = second["found"].toObject(), left = second["left"].toObject();
    const bool warned = found["error"].toString().contains("may charge you for it");
    EXPECT_TRUE(world.bought() == 1 || (warned && world.bought() == 2)); // what a killed process sent may arrive after its end
    const bool isNew = bought == 0 || warned, isKnown = found["known"].toBool() || found["kept"].toInt() > 0;
    const bool isDone = isNew || isKnown || found["status"] == "completed";
    EXPECT_EQ(left["status"], isDone ? "completed" : "failed");
    EXPECT_FALSE(left["free"].toBool());
    if (!isDone) {
        EXPECT_TRUE(world.live(false)["asked"].toBool()) << "it was bought again without a question";
    }
    return struck;
}

// The steps are shared among tests, which run side by side.
struct Share {
    std::string name;
    Fault fault;
    bool credits;
    int first;
    int every;
};

void PrintTo(const Share &share, std::ostream *out)
{
    *out << share.name;
}

std::vector<Share> shares()
{
    const std::tuple<std::string, Fault, int> faults[] = {{"Killed", Fault::kill, 6},
        {"KilledBeforeAReply", Fault::killAtServer, 1}, {"CutOff", Fault::cut, 1}, {"DiskFull", Fault::fill, 2},
        {"Cancelled", Fault::cancel, 2}, {"CancelledInVain", Fault::ignoredCancel, 2}, {"Unplugged", Fault::unplug, 2}};
    std::vector<Share> all;
    for (const auto &[name, fault, count] : faults) {
        for (int first = 0; first < count; ++first) {
            all.push_back({name + "OwnKey" + std::to_string(first), fault, false, first, count});
            all.push_back({name + "Credits" + std::to_string(first), fault, true, first, count});
        }
    }
    return all;
}

class Road : public testing::TestWithParam<Share> { };

} // namespace

TEST_P(Road, EndsWithOneResultPaidOnce)
{
    const Share &share = GetParam();
    if (share.fault == Fault::unplug && !UnpluggableDisk::isAllowed())
        GTEST_SKIP() << "no disk can be had here";
    int step = share.first;
    while (strike(share.fault, share.credits, step) && !HasFailure())
        step += share.every;
    EXPECT_GE(step, 4) << "the faults didn't strike";
}

INSTANTIATE_TEST_SUITE_P(AtEveryStep, Road, testing::ValuesIn(shares()), testing::PrintToStringParamName());

TEST(LateRoad, LeadsToTheFilesOfAResultThatTheProviderHasForgotten)
{
    int step = 0;
    while (comeBackLate(step) && !HasFailure())
        ++step;
    EXPECT_GE(step, 7) << "the faults didn't strike";
}
