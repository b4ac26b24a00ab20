/*
 * Drives the sheets that split, clean up or extend a sound, against a test gateway and a provider
 * with fixed answers. The fixture imports a generated sound, records on request which model made
 * it, sets a clip tool at the shared sheets service and takes the view model from there. The tests
 * then read its texts, lengths and readiness, which follow from the sound's length, its maker and
 * the prices at the gateway. Prices and balances arrive asynchronously, so a test waits with
 * soon() or waited() before it compares.
 */
#include "../jobs/jobs_test.h"
#include "audio/audio.h"
#include "audio/extend_sound_view_model.h"
#include "audio/sound_tool_view_model.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "shell/app_bus.h"
#include "support/media_files.h"

namespace {

// The language model has one answer.
QList<ModelOutput> softer(const QString &model, const QJsonObject &input)
{
    // Anything but an openrouter/ model falls through to plainPictures, so one provider serves the
    // language model and the other models alike.
    return model.startsWith(u"openrouter/") ? QList{ModelOutput::answer(u"{\"text\": \"a soft intro\"}"_s)}
                                            : plainPictures(model, input);
}

class SoundToolSheets : public JobsTest {
protected:
    SoundToolSheets()
        : JobsTest(softer)
    {
    }

    // A sound that this model has made, or one from elsewhere.
    QUuid add(double seconds, const QString &maker = {})
    {
        // The import is over before add returns, so the next call can write over the same
        // Tune.wav.
        const QString file = makeSound(folder.filePath(u"Tune.wav"_s), {.seconds = seconds, .rate = 8000});
        const QUuid id = waited(studio.services.import.importOne(file, {}));
        // The Generation gets the asset's own id, which ties the sound to its model. Without a
        // maker no such record is written.
        if (!maker.isEmpty()) {
            store.requireLibrary().edit([&](Edit &edit) {
                const GenerationRequest request{.model = maker};
                edit.insert(Generation(id, GenerationJob(std::nullopt, request), request, nullptr, 1, std::nullopt));
            });
        }
        return id;
    }
    template<class Sheet>
    Sheet &open(const QUuid &id, const FalModel &tool)
    {
        // The view exists once the tool is set, so this has to come before tool().view is read.
        studio.services.sheets.setClipTool(ClipTool{ClipTool::soundTool, {id}, tool.id});
        // Sheet has to be the view model that belongs to the tool, since the cast gives null for
        // another type.
        auto &sheet = *qobject_cast<Sheet *>(studio.services.sheets.tool().view);
        // A sheet can be settled without being ready, for example when it refuses the sound or
        // lacks a description. So the wait also ends once the summary no longer begins with an
        // ellipsis or a dash.
        EXPECT_TRUE(sheet.isReady() || soon([&] { return !sheet.summary().contains(QRegularExpression(u"^[…—]"_s)); }));
        return sheet;
    }
    ExtendSoundViewModel &extend(double seconds, const QString &maker = {})
    {
        return open<ExtendSoundViewModel>(add(seconds, maker), builtIn().extendSound);
    }
    static std::string titles(const QList<Choice> &choices)
    {
        // An asterisk marks the selected choice, so one string checks the offers, their order and
        // the selection, as in "5 s, 10 s*".
        QStringList titles;
        for (const Choice &choice : choices)
            titles.append(choice.selected ? choice.title + u'*' : choice.title);
        return titles.join(u", ").toStdString();
    }

    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Assistant assistant{studio.services.shell, studio.payment};
    // Declared last because it takes references to the assistant and the gallery, which must be
    // built before it and outlive it.
    Audio audio{studio.services.shell, studio.payment, assistant, gallery, studio.jobs};
};

} // namespace

TEST_F(SoundToolSheets, TellWhatAnOrderCosts)
{
    // The length shown is rounded down, the length paid for is rounded up: 42.3 s reads as 42 s
    // but costs 43 × 0.5 = 21.5, told as 22 credits.
    gateway.setPrice(builtIn().splitParts.id, QJsonObject{{"credits", 1}, {"per", "second"}, {"rate", 0.5}});
    // Without "per" the price is flat, whatever the length, and "upTo" changes the wording from
    // "about" to "up to".
    gateway.setPrice(builtIn().cleanUp.id, QJsonObject{{"credits", 1}, {"upTo", true}});
    const QUuid id = add(42.3);
    const auto tells = [&](const FalModel &tool, const char *summary) {
        auto &sheet = open<SoundToolViewModel>(id, tool);
        EXPECT_TRUE(soon([&] { return sheet.summary() == QString::fromUtf8(summary); })) << sheet.summary().toStdString();
    };
    tells(builtIn().splitParts, "42 s of sound · about 22 credits"); // of 43 seconds
    tells(builtIn().cleanUp, "42 s of sound · up to 1 credit");

    gateway.setAccount(StandInGateway::token(), 10 * StandInGateway::credit);
    // The new balance is known only to the gateway until this refresh brings it into the studio.
    waited(studio.payment.account().refresh());
    auto &sheet = open<SoundToolViewModel>(id, builtIn().splitParts);
    // Too small a balance doesn't make the sheet unready; it is told separately as the shortfall.
    EXPECT_TRUE(sheet.isReady());
    EXPECT_EQ(sheet.shortfall(), "This needs 22 credits and you have 10.");
}

// The request doesn't say how long the sound is, by which the model is paid.
TEST_F(SoundToolSheets, OrderNothingForMoreThanTheyTold)
{
    const QString tool = builtIn().splitParts.id;
    studio.payment.billing().orderPatience = std::chrono::minutes(1);
    gateway.setPrice(tool, QJsonObject{{"credits", 1}, {"per", "second"}, {"rate", 0.5}});
    auto &sheet = open<SoundToolViewModel>(add(42.3), builtIn().splitParts);
    EXPECT_TRUE(soon([&] { return sheet.summary() == "42 s of sound · about 22 credits"; }));
    // Doubles the rate after the sheet has told its price: 43 × 1 = 43 credits instead of 22.
    gateway.setPrice(tool, QJsonObject{{"credits", 1}, {"per", "second"}, {"rate", 1}});
    // Puts the clock a second past five minutes, after which ordering goes by the gateway's
    // present price and not by the one told before.
    studio.secondsAhead = 301;
    sheet.order();
    EXPECT_TRUE(soon([&] { return !sheet.busy(); }));
    EXPECT_EQ(sheet.error(), "This takes 43 credits now. Order it again if that is all right.");
    EXPECT_EQ(sheet.summary(), "42 s of sound · about 43 credits");
    // The order stopped before a job was recorded. The sheet now tells the new price, so a second
    // order would be one for 43 credits.
    EXPECT_TRUE(store.tables().jobs.rows().isEmpty());
}

TEST_F(SoundToolSheets, OfferOnlyLengthsThatTheModelMakes)
{
    ExtendSoundViewModel &sheet = extend(55, builtIn().mireloEffect.id);
    EXPECT_TRUE(sheet.about().endsWith("From the same maker as the original."));
    // 55 + 5 s just fits into this model's minute and 55 + 10 s doesn't. The missing asterisk
    // shows that the one length left isn't selected by itself, hence the refusal until it is
    // chosen.
    EXPECT_EQ(titles(sheet.lengths()), "5 s");
    EXPECT_EQ(sheet.refusal(), "Too long for Mirelo SFX 1.6 Extend: with what is added it can be at most 1 min.");
    EXPECT_FALSE(sheet.hasEnds());
    sheet.lengths().first().choose();
    EXPECT_TRUE(sheet.isReady()) << "this model needs no description";

    sheet.setKind("music");
    // Another kind brings other models and limits, so the list is made anew, with 10 s selected.
    // Unlike the effect, music needs a description before the sheet is ready.
    EXPECT_EQ(titles(sheet.lengths()), "5 s, 10 s*, 20 s, 30 s, 1 min, 2 min");
    EXPECT_FALSE(sheet.isReady());
    sheet.setDescribing("On and on");
    EXPECT_TRUE(sheet.isReady());
    // The second model still takes 55 + 60 = 115 s but not 55 + 120 = 175 s, so the longest choice
    // goes and the selected one stays.
    sheet.models()[1].choose();
    EXPECT_EQ(titles(sheet.lengths()), "5 s, 10 s*, 20 s, 30 s, 1 min");
    // One character more than the limit of 2,000.
    sheet.setDescribing(QString(2001, 'a'));
    EXPECT_EQ(sheet.refusal(), "Stable Audio 3 Small Music takes up to 2,000 characters. Shorten the text, or make it in parts.");

    ExtendSoundViewModel &click = extend(2, builtIn().soundEffect.id);
    EXPECT_EQ(click.refusal(), "Mirelo SFX 1.6 Extend extends a sound of 3 seconds or more; this one is shorter.");
    // 118 s leaves the small model just 2 s to add, so the sheet opens with the larger one.
    EXPECT_EQ(extend(118, builtIn().stableEffect.id).modelText(), "Stable Audio 3 · 4 credits")
        << "the small one makes two minutes at most";
}

TEST_F(SoundToolSheets, RefuseWhatIsTooLongToSend)
{
    const QUuid id =
        waited(studio.services.import.importOne(makeSound(folder.filePath("Long.m4a"), {.seconds = 290, .channels = 2}), {}));
    auto &sheet = open<SoundToolViewModel>(id, builtIn().splitParts);
    // The refusal depends on the sound alone and is enough to keep the sheet from being ready.
    EXPECT_EQ(sheet.refusal(), "This sound is too long to send. Trim it first.");
    EXPECT_FALSE(sheet.isReady());
}

TEST_F(SoundToolSheets, LeadToWhatMadeTheSoundWhereNoModelCarriesItOn)
{
    QUuid reused;
    // The sheet doesn't open the maker's form itself but asks for it over the bus, so the id that
    // was sent is what can be checked.
    QObject::connect(&studio.services.bus, &AppBus::reuseAsked, &studio.jobs, [&](const QUuid &id) { reused = id; });
    const QUuid whole = add(3, builtIn().speech.id), piece = add(2);
    // The piece has no Generation of its own. That it is speech can be found only by following
    // this relationship to the whole.
    store.requireLibrary().edit([&](Edit &edit) { edit.insert(AssetRelationship(whole, piece, RelationshipType::trimmedFrom)); });
    auto &speech = open<ExtendSoundViewModel>(piece, builtIn().extendSound);
    EXPECT_TRUE(speech.isSpeech());
    EXPECT_FALSE(speech.isReady());
    speech.sayMore();
    EXPECT_EQ(reused, whole) << "the piece doesn't know its voice";
    // Handing over to the other form also closes the sheet.
    EXPECT_FALSE(studio.services.sheets.clipTool());

    const QUuid song = add(3, builtIn().music.id);
    auto &sung = open<ExtendSoundViewModel>(song, builtIn().extendSound);
    EXPECT_TRUE(sung.songNote().contains("longer with ElevenLabs Music v2.5"));
    EXPECT_EQ(sung.longerNote(), "");
    // The song has its own Generation, so here the id sent is that of the sound itself.
    sung.makeLonger();
    EXPECT_EQ(reused, song);
}

TEST_F(SoundToolSheets, HaveTheirDescriptionImproved)
{
    ExtendSoundViewModel &sheet = extend(30, builtIn().stableMusic3.id);
    sheet.setDescribing("an intro");
    sheet.setEnd("start");
    // The third length is 20 s, after 5 s and 10 s, and the rules sent to the language model must
    // name it.
    sheet.lengths()[2].choose();
    ImproveAudioViewModel &improvement = *sheet.improvement();
    improvement.improve();
    EXPECT_TRUE(soon([&] { return !improvement.busy(); }));
    EXPECT_EQ(sheet.describing(), "a soft intro") << improvement.error().toStdString();
    // The request to the language model is the provider's latest job, and its system prompt holds
    // the rules.
    const QString rules = provider.jobs().last().input["system_prompt"].toString();
    EXPECT_TRUE(rules.contains("over the added 20 s")) << "wherever they are added: " << rules.toStdString();
    improvement.undo();
    EXPECT_EQ(sheet.describing(), "an intro");
}
