/*
 * Checks what the relationships of a clip tell about it: the scene it belongs to, the order in
 * which clips are joined, and how the sound under it was made and at what cost. The tests build
 * the relationships with LineageTest. In scenes the clips have names of one letter, so that an
 * order reads as a word.
 */
#include "base/settings.h"
#include "model/generation_cost.h"
#include "providers/fal_catalog.h"
#include "store/clip_lookups.h"
#include "store/lineage_test.h"

namespace {

class ClipLookups : public LineageTest {
protected:
    // A continuation is two links: a still is the frame of one clip, and the next clip is made
    // from that still. The still is returned so that a test can trash it.
    const Asset *carryOn(const Asset *from, const Asset *to)
    {
        const Asset *frame = add("frame", MediaType::image);
        link(from, frame, RelationshipType::frameOf);
        link(frame, to, RelationshipType::imageToVideo);
        return frame;
    }
};

} // namespace

TEST_F(ClipLookups, FollowAScene)
{
    // Their dates are against the order of the scene, and x is an older continuation of a.
    const Asset *x = add("x"), *c = add("c"), *b = add("b"), *a = add("a"), *other = add("o");
    carryOn(a, x);
    // The still between a and b is in the trash, and the scene must lead through it all the same.
    trash(carryOn(a, b));
    carryOn(b, c);
    link(add("generated", MediaType::image), other, RelationshipType::imageToVideo);
    const auto scene = [&](const Asset *clip) { return names(continuationChain(tables(), *clip)); };

    // a has two continuations, x with date 0 and b with date 2. Going forward from a takes the
    // newer one; starting from x leads back to a but keeps x.
    EXPECT_EQ(scene(b), "abc");
    EXPECT_EQ(scene(a), "abc");
    EXPECT_EQ(scene(x), "ax");
    EXPECT_EQ(scene(other), "o");
    EXPECT_EQ(names(joinOrder(tables(), {b, c, add("sound", MediaType::audio), a, c})), "abc");
    // These aren't one scene, so the dates decide: c 1, b 2, a 3, o 4.
    EXPECT_EQ(names(joinOrder(tables(), {other, a, b, c})), "cbao");
    EXPECT_EQ(names(joinOrder(tables(), {a, x})), "xa");

    carryOn(c, a);
    // The way back from a goes over c to b and stops before it would meet a again, so the scene
    // begins with b.
    EXPECT_EQ(scene(a), "bca") << "a loop";
    trash(b);
    // Without b, a goes on with its older continuation x, and nothing leads to c any more.
    EXPECT_EQ(scene(c), "cax");
    EXPECT_EQ(names(joinOrder(tables(), {b})), "");
}

TEST_F(ClipLookups, TellHowALaidSoundWasMade)
{
    Settings settings(folder.filePath(u"settings"_s));
    const FalCatalog catalog(settings);
    const GenerationJob *job = nullptr;
    const Asset *clip = nullptr;
    // The cost of a clip under which the first sound of a job with these costs lies.
    const auto cost = [&](const QList<std::optional<double>> &credits, const char *status = "completed") {
        job = addJob(u"completed"_s);
        clip = add("clip");
        for (const std::optional<double> &share : credits) {
            const Asset *sound = add("sound", MediaType::audio);
            Generation generation(sound->id, *job, {.model = u"some/model"_s}, nullptr, 1, std::nullopt);
            generation.recordCost({.perImageUSD = 0.02, .credits = share});
            generation.status = QLatin1String(status);
            insert(generation);
            link(sound, clip, RelationshipType::soundFrom);
        }
        const auto making = soundMaking(tables(), *clip, catalog, true);
        EXPECT_TRUE(!making || making->model == catalog.displayName(u"some/model"_s));
        return making ? making->cost.toStdString() : "none";
    };
    EXPECT_EQ(cost({}), "none");
    EXPECT_EQ(cost({1}, "imported"), "none");
    EXPECT_EQ(cost({2, 1}), "3 credits");
    // Added in this order as doubles, these give slightly less than 1, and the text must still say
    // one credit.
    EXPECT_EQ(cost({0.7, 0.2, 0.1}), "1 credit");
    EXPECT_EQ(cost({2.5}), "2.50 credits");
    // A share without credits is left out as long as another has some; when none has, the price in
    // dollars is shown.
    EXPECT_EQ(cost({2, std::nullopt}), "2 credits");
    EXPECT_EQ(cost({std::nullopt}), "≈ $0.020");

    // The job and the clip are those of the last call of cost().
    EXPECT_EQ(clipWithSound(tables(), *job), clip);
    trash(clip);
    EXPECT_EQ(clipWithSound(tables(), *job), nullptr);
}
