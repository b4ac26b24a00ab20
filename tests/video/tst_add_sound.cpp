#include "../jobs/studio.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "store/store_test.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "video/add_sound_view_model.h"
#include "video/video.h"

namespace {

// Members are built in the order they are declared, and later ones take references to earlier
// ones: the studio needs the folder and the provider's hosts, and the making view model needs the
// assistant and the orders. Moving a member up can hand out something that isn't built yet.
class MakeSoundTest : public testing::Test {
protected:
    explicit MakeSoundTest(const QString &gateway = {})
        : studio(folder.path(), provider.hosts(), gateway)
    {
        waited(store.openWorkspace(folder.filePath("Pelora")));
    }

    const WorkspaceFolder folder;
    QueueProvider provider;
    Studio studio;
    LibraryStore &store = studio.store;
    Assistant assistant{studio.services.shell, studio.payment};
    SoundOrders orders{studio.services.shell, studio.payment, studio.jobs};
    MakeSoundViewModel making{studio.services.shell, studio.payment, assistant, orders, QUuid::createUuid()};
    SoundControlsViewModel &sound = *making.sound();
    VoiceControlsViewModel &voice = *making.voice();
};

// Held in a base class so that it is built before MakeSoundTest, whose constructor already needs
// the gateway's address. As a plain member of the derived fixture it would come too late.
struct Gateway {
    StandInGateway gateway;
};
class MakeSoundForCreditsTest : protected Gateway, public MakeSoundTest {
protected:
    MakeSoundForCreditsTest()
        : MakeSoundTest(gateway.address())
    {
    }
};

} // namespace

TEST_F(MakeSoundTest, TellsWhatAModelMakesOfTheClip)
{
    const BuiltInModels &known = builtIn();
    const QString kling = "Kling Video to Audio makes sound for a clip of 3 to 20 seconds; this one is %1. Choose another model, "
                          "or trim the clip.";
    EXPECT_FALSE(making.isReady()) << "the clip's length isn't known";
    // A row holds the kind, the model, the length, how the description must end and the warning.
    // Kling's limits are inclusive, so 20 s passes. The length in a warning is rounded away from
    // the range, 20.2 to 21 and 2.9 to 2, so that it can't read as a length that fits. For the
    // other models a clip over the limit, such as 60.2 s, changes the description but still leaves
    // the tool ready.
    for (const auto &[music, model, length, more, warning] :
        {std::tuple(false, &known.clipSound, 60., "the first is laid under the clip.", QString()),
            {false, &known.clipSound, 60.2, "It makes up to 60 seconds.", {}},
            {true, &known.clipMusic, 301., "motion. It makes up to 300 seconds.", {}},
            {false, &known.clipKling, 20., "for a clip of 3 to 20 seconds.", {}},
            {true, &known.clipKling, 20.2, "It always adds some effects.", kling.arg(21)},
            {false, &known.clipKling, 2.9, "for a clip of 3 to 20 seconds.", kling.arg(2)}}) {
        making.setKind(music ? "music" : "effects");
        making.setClip(length, true);
        sound.setModel(model->id);
        EXPECT_TRUE(sound.about().endsWith(more)) << qPrintable(sound.about());
        EXPECT_EQ(sound.warning(), warning);
        EXPECT_EQ(making.isReady(), warning.isEmpty());
    }
}

TEST_F(MakeSoundTest, KeepsTextsAndSwitchesWithTheirModel)
{
    sound.setDescription("waves");
    making.setKind("music");
    sound.setModel(builtIn().clipKling.id);
    EXPECT_EQ(sound.description(), "") << "this is the music, whose effects are described below";
    EXPECT_EQ(sound.inputs().value(0).label, "Effects");
    EXPECT_EQ(sound.texts().value(sound.inputs().value(0).field), "waves");
    EXPECT_EQ(sound.inputs().size(), 1);
    // The surrounding spaces are dropped from the option. The prompt stays with the effects, while
    // the music's text travels as background_music_prompt.
    sound.setDescription(" tense strings ");
    EXPECT_EQ(sound.prompt(), "waves");
    EXPECT_EQ(sound.options(), (QMap<QString, QString>{{"asmr_mode", "false"}, {"background_music_prompt", "tense strings"}}));

    // With this model the description is the text that was Kling's effects, so a text follows its
    // role and not the box it was typed in.
    sound.setModel(builtIn().music.id);
    EXPECT_EQ(sound.description(), "waves");
    EXPECT_EQ(sound.options(), (QMap<QString, QString>{{"force_instrumental", "true"}}));
    EXPECT_FALSE(sound.toggles().first().quiet);
    // Choosing the toggle flips it: force_instrumental goes from true to false.
    sound.toggles().first().choose({});
    EXPECT_EQ(sound.options(), (QMap<QString, QString>{{"force_instrumental", "false"}}));
}

TEST_F(MakeSoundTest, AVoiceNeedsALineThatFits)
{
    making.setKind("voice");
    making.setClip(10, true);
    EXPECT_FALSE(making.isReady());
    // A line that is too long only warns. 200 letters are told as about 13 s against a 10 s clip,
    // and making stays possible.
    for (const auto &[length, warning] : {std::pair(165, ""),
             {200,
                 "This line may run longer than the clip (about 13 s of speech for 10 s). The clip ends it, so the last words "
                 "would be cut."}}) {
        voice.setWords(QString(length, 'a'));
        EXPECT_EQ(voice.warning(), warning);
        EXPECT_TRUE(making.isReady());
    }
    // Blanks alone don't count as words, so the tool is no longer ready.
    voice.setWords("  ");
    EXPECT_FALSE(making.isReady());
    const QString before = voice.settings()->voice();
    EXPECT_NE(before, "");
    voice.settings()->voices()->choose(AudioVoice::offered(voice.model()).last().id);
    EXPECT_NE(voice.settings()->voice(), before);
}

TEST_F(MakeSoundTest, TellsThePriceInDollars)
{
    making.setClip(10, true);
    // Until prices have been asked for and have come in, the cost is just the model's name.
    EXPECT_EQ(making.cost(), "Mirelo SFX 2.0");
    making.askForPrices();
    EXPECT_TRUE(soon([&] { return making.cost() != "Mirelo SFX 2.0"; }));
    EXPECT_TRUE(making.cost().startsWith("Mirelo SFX 2.0 · ≈ $")) << qPrintable(making.cost());
    const auto allTell = [&] {
        return std::ranges::all_of(making.models(), [](const Choice &model) { return model.title.contains(" $"); });
    };
    EXPECT_TRUE(allTell()) << "of this clip, whatever the provider counts";

    making.setKind("voice");
    EXPECT_EQ(making.cost(), voice.model().name) << "there is nothing to say yet";
    // A single letter costs so little that the price is told as a bound, not as a rounded zero.
    voice.setWords("O");
    EXPECT_TRUE(soon([&] { return making.cost() == voice.model().name + " · < $0.001"; })) << qPrintable(making.cost());
    EXPECT_TRUE(allTell());
}

TEST_F(MakeSoundForCreditsTest, TellsThePriceInCreditsWhateverPaysOtherwise)
{
    // The user's own key is picked here, and yet the price must come in credits.
    studio.payment.billing().setPicked(Billing::ownKey);
    making.setClip(10, true);
    making.askForPrices();
    EXPECT_TRUE(soon([&] { return making.cost().contains("credit"); })) << qPrintable(making.cost());
}

TEST_F(MakeSoundForCreditsTest, WhoeverIsSignedOutIsToldWhatSoundsNeed)
{
    waited(studio.payment.signIn().signOut());
    // The request goes straight to the order check, without the view models, so the message comes
    // from that check.
    const GenerationRequest request{.provider = ProviderID::credits, .model = builtIn().soundEffect.id, .prompt = "Steps"};
    EXPECT_EQ(failureOf([&] { studio.jobs.orders().checkReady(request); }),
        "Making sound uses Pelora Credits. Sign in under Settings → Account.");
}
