#include "../jobs/studio.h"
#include "../store/store_test.h"
#include "model/audio_kind.h"
#include "model/built_in_models.h"
#include "support/media_files.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"

#include <QFile>

namespace {

// What a model refuses to go without, and the lengths that it takes, in the unit of their setting.
struct Facts {
    // A reference into the catalogue, not a copy, so a row is valid only as long as the catalogue
    // is.
    const FalModel &model;
    QStringList needed;
    // Left at 0, both ends allow nothing but 0, so a model whose number setting offers real
    // lengths fails until its range is entered.
    qint64 least = 0, most = 0;
};

// Must stay above facts, which reads it: variables of one file are initialised in the order of
// their definitions.
const BuiltInModels &m = builtIn();
// The position of a row matters: the orders are placed in this order and their job ids are matched
// by index.
const Facts facts[] = {
    {m.speech, {"text"}},
    {m.elevenV4, {"text"}},
    {m.elevenDialogue, {"inputs"}},
    {m.geminiSpeech, {"prompt"}},
    {m.geminiLite, {"prompt"}},
    {m.minimaxSpeech, {"prompt"}},
    {m.inworldSpeech, {"text"}},
    {m.grokSpeech, {"text"}},
    {m.fishSpeech, {"text"}},
    {m.sarvamSpeech, {"text"}},
    {m.kokoroHindi, {"prompt", "voice"}},
    {m.dia, {"text"}},

    {m.music, {"prompt"}, 10'000, 300'000},
    {m.lyria, {"prompt"}},
    {m.lyriaPro, {"prompt"}},
    {m.minimaxMusic, {"prompt", "lyrics"}, 1, 180},
    {m.murekaSong, {"prompt"}},
    {m.murekaInstrumental, {"prompt"}},
    {m.stableMusic, {"prompt"}, 1, 190},
    {m.stableMusic3, {"prompt"}, 1, 380},

    {m.stableEffect, {"prompt"}, 1, 120},
    {m.soundEffect, {"text"}, 1, 22},
    {m.mireloEffect, {"prompt"}, 1, 120},
    {m.mmaudio, {"prompt"}, 1, 30},
    {m.cassetteEffect, {"prompt", "duration"}, 1, 30},

    {m.clipSound, {"video_url"}, 1, 60},
    {m.clipKling, {"video_url"}},
    {m.clipFoley, {"video_url", "text_prompt"}},
    {m.clipSoniloEffects, {"video_url"}},
    {m.clipMMAudio, {"video_url", "prompt"}, 1, 30},
    {m.clipMusic, {"video_url"}, 1, 600},

    {m.cleanUp, {"audio_url"}},
    {m.splitParts, {"audio_url"}},
    {m.pullOut, {"audio_url", "prompt"}},
    {m.extendSound, {"audio_url", "prompt"}, 0, 380},
    {m.extendMusicSmall, {"audio_url", "prompt"}, 0, 380},
    {m.extendMirelo, {"audio_url"}, 0, 57},
    {m.extendEffectsSmall, {"audio_url", "prompt"}, 0, 380},
};

// What a screen starts with, and a few words.
GenerationRequest orderOf(const FalModel &model, const QUuid &clip, const QUuid &sound)
{
    QMap<QString, QString> options;
    // A setting without a default stays out of the options, as on an untouched screen. A required
    // field can then be missing from the request, which the last test would notice.
    for (const FalModel::Setting &setting : model.settingList()) {
        if (setting.defaultValue)
            options.insert(setting.field, *setting.defaultValue);
    }
    for (const FalModel::TextInput &text : model.textList()) {
        if (text.required)
            options.insert(text.field, u"Hold on"_s);
    }
    // The prompt has a name, a colon and words, so it can also be read as a line of dialogue.
    // Credits are named here even for the round with the own key, where the generation must still
    // come out as paid to fal.
    GenerationRequest request{.provider = ProviderID::credits,
        .model = model.id,
        .prompt = model.hasPrompt ? u"Aria: Hold on"_s : QString(),
        .relationship = RelationshipType::generatedFrom,
        .options = options,
        .plainPrompt = true};
    // One reference at most: a model that takes both kinds of input gets the clip.
    if (model.videoInput == true || model.audioInput == true)
        request.referenceIDs = {model.videoInput == true ? clip : sound};
    return request;
}

} // namespace

TEST(SoundModels, AreAllKnownHere)
{
    QSet<QString> known, offered;
    for (const Facts &each : facts)
        known.insert(each.model.id);
    for (const FalModel &model : m.audio + m.soundTools)
        offered.insert(model.id);
    // Comparing the sets works both ways: a new model without a row fails, and so does a row whose
    // model is no longer offered.
    EXPECT_EQ(known, offered);
    // The table has 12 voices, 8 for music, 5 for effects, 6 for clips and 7 tools, which makes
    // 38. As sets drop duplicates, this also shows that no two rows share an id.
    EXPECT_EQ(offered.size(), 38);
}

TEST(SoundModels, OfferOnlyLengthsThatTheyTake)
{
    for (const auto &[model, needed, least, most] : facts) {
        for (const FalModel::Setting &setting : model.settingList()) {
            if (setting.kind != FalModel::Setting::Kind::number)
                continue;
            const WholeRange taken{least, most};
            // Text that isn't a whole number reads as 0, which a range starting at 1 refuses.
            for (const QString &value : setting.values)
                EXPECT_TRUE(taken.contains(value.toLongLong())) << model.id.toStdString() << " " << value.toStdString();
            // The range that a setting accepts may be narrower than what the model takes, but not
            // wider; checking its two ends is enough. A setting without one falls back to the
            // model's range and passes.
            const WholeRange accepted = setting.accepts.value_or(taken);
            EXPECT_TRUE(taken.contains(accepted.lower) && taken.contains(accepted.upper)) << model.id.toStdString();
        }
    }
}

// With either payer, each ends as a sound in the library.
TEST(SoundModels, CanAllBeOrderedWithTheValuesThatTheirScreensStartWith)
{
    const WorkspaceFolder folder;
    QFile file(makeSound(folder.filePath(u"made.wav"_s), {.seconds = 0.2}));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QueueProvider::Model model = [bytes = file.readAll()](const QString &, const QJsonObject &) {
        return QList<ModelOutput>{{.bytes = bytes, .contentType = "audio/wav"}};
    };
    const QueueProvider provider(model);
    const StandInGateway gateway(model);
    // The empty address means that nobody sells credits, so the own key pays. That round comes
    // first, before the gateway has had any orders.
    for (const QString &address : {QString(), gateway.address()}) {
        Studio studio(folder.filePath(address.isEmpty() ? u"key"_s : u"credits"_s), provider.hosts(), address);
        waited(studio.payment.account().refresh());
        waited(studio.store.openWorkspace(folder.filePath(address.isEmpty() ? u"Key"_s : u"Credits"_s)));
        const QUuid clip = waited(studio.services.import.importOne(makeClip(folder.filePath(u"a.mp4"_s)), {}));
        const QUuid sound = waited(studio.services.import.importOne(makeSound(folder.filePath(u"a.wav"_s)), {}));
        QList<GenerationRequest> orders;
        for (const Facts &each : facts)
            orders.append(orderOf(each.model, clip, sound));
        const QList<QUuid> ids = studio.jobs.orders().enqueueRequests(orders, {});
        studio.runUntilIdle();

        // Keyed by model, with a later entry replacing an earlier one. The gateway is read last,
        // so in the second round its inputs win over what the provider may still hold from the
        // first.
        QHash<QString, QJsonObject> sent;
        for (const QueueProvider::Job &job : provider.jobs())
            sent.insert(job.model, job.input);
        for (const StandInGateway::Operation &operation : gateway.operations())
            sent.insert(operation.model, operation.input);
        double cost = 0;
        for (std::size_t i = 0; i < std::size(facts); ++i) {
            const auto &[model, needed, least, most] = facts[i];
            const std::string name = model.id.toStdString();
            for (const QString &field : needed) {
                // A model that was never sent gives an empty object here, so its fields are
                // undefined and the check fails for it too.
                const QJsonValue value = sent[model.id][field];
                EXPECT_FALSE(value.isUndefined() || value.isNull()) << name << " lacks " << field.toStdString();
            }
            // Relies on the ids coming back in the order of the requests.
            const GenerationJob *job = studio.store.tables().jobs.record(ids[qsizetype(i)]);
            const Generation *made = studio.store.tables().jobGenerations.first(job->id);
            // Stops the test, because the lines below dereference the generation; the job's own
            // error tells why there is none.
            ASSERT_TRUE(made) << name << ": " << job->errorMessage.value_or(QString()).toStdString();
            EXPECT_EQ(studio.store.tables().assets.record(made->assetID)->type(), MediaType::audio) << name;
            EXPECT_EQ(made->provider, rawText(address.isEmpty() ? ProviderID::fal : ProviderID::credits)) << name;
            cost += made->estimatedCost.value_or(0);
        }
        if (address.isEmpty()) {
            // A generation without an estimate adds 0 to the sum, so it shows up as a difference
            // if the provider charged for it.
            EXPECT_NEAR(cost, provider.spent(), 1e-6) << "what the provider has billed";
        }
    }
}
