/*
 * Places orders through SoundOrders and looks at the jobs that result. The first test compares the
 * stored request, field by field, with one built directly by soundToolRequest. The second collects
 * refusals, by length, missing items and sign-in, and checks at the end that none of them left a
 * job.
 */
#include "../jobs/jobs_test.h"
#include "audio/sound_orders.h"
#include "model/built_in_models.h"
#include "support/media_files.h"

namespace {

class SoundOrdersTest : public JobsTest {
protected:
    QUuid add(const QString &file, std::optional<QUuid> projectID = {})
    {
        return waited(studio.services.import.importOne(file, projectID));
    }
    // What is ordered with it. The jobs may fail later: the stand-in makes pictures.
    QList<GenerationRequest> ordered() const
    {
        QList<GenerationRequest> requests;
        for (const GenerationJob *job : store.tables().jobs.rows())
            requests.append(request(job->id));
        return requests;
    }

    SoundOrders sounds{studio.services.shell, studio.payment, studio.jobs};
    // Uses sounds, so it has to be declared after it: members are initialised in the order of
    // their declarations.
    const OrderTerms seen = sounds.terms({.provider = ProviderID::credits});
};

} // namespace

TEST_F(SoundOrdersTest, GoToTheProjectOfTheirItemAndAreTakenOnce)
{
    const Project project("Rome", WorkspaceFiles{store.library()->workspace()}.createProjectFolder("Rome"));
    store.library()->edit([&](Edit &edit) { edit.insert(project); });
    const QUuid sound = add(makeSound(folder.filePath("a.wav")), project.id);
    // The project isn't passed along; it has to come from the sound. The spaces around the text
    // must be gone from the request.
    waited(sounds.runSoundTool(seen, builtIn().pullOut, sound, " a dog "));
    ASSERT_EQ(ordered().size(), 1);
    GenerationRequest expected = soundToolRequest(builtIn().pullOut, sound, "a dog", {});
    expected.provider = ProviderID::credits; // although the own key is chosen
    // This id is made while ordering and can't be foretold, so it is copied to let the rest be
    // compared.
    expected.creditRequestID = ordered().first().creditRequestID;
    EXPECT_EQ(ordered().first(), expected);
    EXPECT_EQ(store.tables().jobs.rows().first()->projectID, project.id);
}

TEST_F(SoundOrdersTest, BuyNothingWhenTheyAreRefused)
{
    const QUuid sound = add(makeSound(folder.filePath("a.wav")));
    const QUuid clip = add(makeClip(folder.filePath("a.mp4")));
    // One character more than the 300 allowed.
    EXPECT_EQ(refusal([&] { waited(sounds.runSoundTool(seen, builtIn().pullOut, sound, QString(301, 'a'))); }),
        "Pull Out a Sound takes up to 300 characters. Shorten the text, or make it in parts.");
    EXPECT_EQ(refusal([&] { waited(sounds.makeSound(seen, clip, builtIn().clipKling, {}, 1)); }),
        "Kling Video to Audio makes sound for a clip of 3 to 20 seconds.");
    studio.services.curation.trash({clip, sound});
    EXPECT_EQ(refusal([&] { waited(sounds.runSoundTool(seen, builtIn().splitParts, sound, {})); }),
        "The sound is no longer available.");
    EXPECT_EQ(
        refusal([&] { waited(sounds.makeSound(seen, clip, builtIn().music, "Jazz", 1)); }), "The clip is no longer available.")
        << "this model doesn't watch the clip, but its music would have no place";

    waited(studio.payment.signIn().signOut());
    // The sound is still in the trash, yet the message is about signing in: that check comes
    // before the one for the item, which answered the same call above.
    EXPECT_EQ(refusal([&] { waited(sounds.runSoundTool(seen, builtIn().splitParts, sound, {})); }),
        "Making sound uses Pelora Credits. Sign in under Settings → Account.")
        << "although there is an own key";
    EXPECT_TRUE(ordered().isEmpty());
}
