/*
 * Tests the catalogue of built-in models that builtIn() returns. The largest test turns inputs
 * into a request body for each model and compares it with the JSON expected, which also pins the
 * order of the catalogue. The others check which models require a prompt, which clip lengths they
 * take, how the settings common to several models are worked out, and how the lists of the
 * catalogue are put together from one another.
 */
#include "model/built_in_models.h"

#include <QSet>

#include <gtest/gtest.h>

static const QString clip = "https://files.example/clip.mp4";
static const QString sound = "https://files.example/sound.wav";

namespace {

// One request: the model, what the user entered, and the JSON that must come out.
struct Case {
    // Refers into the catalogue, which the test holds by reference too, so no model is copied.
    const FalModel &model;
    FalModel::Inputs inputs;
    // Parsed before it is compared, so spaces, line breaks and the order of keys don't matter
    // here.
    const char *body;
};

} // namespace

// Options arrive as text and leave with the type that the model takes: "60" becomes 60 and "true"
// becomes true. A dotted name such as voice_setting.voice_id becomes an object within the body,
// next to its fixed values. The size 1536x864 is sent as the ratio 16:9 to one image model and
// 1024x1536 as width and height to the other.
TEST(BuiltInModels, EachGetsTheJsonThatItExpects)
{
    const BuiltInModels &m = builtIn();
    // The cases stand in the order of the catalogue's list, which is checked below, so a new model
    // needs its case at the same place. Some show what happens to unusual input: the voice "aria"
    // is left out for speech, while a dialogue finds Aria from "aria:" and joins the line that
    // follows with a space. The duration 31 becomes 5 for cassetteEffect, style instructions are
    // trimmed, a length of 120000 is sent as 119000 for music, and cleanUp drops the prompt.
    const Case cases[] = {
        {m.nanoBanana2, {.prompt = "A fox", .size = "1536x864", .count = 2, .seed = 7, .options = {{"resolution", "4K"}}},
            R"({"prompt":"A fox","resolution":"4K","num_images":2,"aspect_ratio":"16:9","seed":7,"output_format":"png"})"},
        {m.fluxSchnell, {.prompt = "A fox", .size = "1024x1536"},
            R"({"prompt":"A fox","num_images":1,"image_size":{"width":1024,"height":1536},"output_format":"png"})"},

        {m.elevenV4, {.prompt = "Hi", .options = {{"voice", "Aria"}}},
            R"({"text":"Hi","voice":"Aria","output_format":"mp3_44100_128"})"},
        {m.speech, {.prompt = "Hi", .options = {{"voice", "aria"}}}, R"({"text":"Hi","output_format":"mp3_44100_128"})"},
        {m.elevenDialogue, {.prompt = "aria: Hello.\nStill me.\nBill: Bye."},
            R"({"inputs":[{"voice":"Aria","text":"Hello. Still me."},{"voice":"Bill","text":"Bye."}]})"},
        {m.geminiSpeech, {.prompt = "Hi", .options = {{"voice", "Puck"}, {"style_instructions", " warmly\n"}}},
            R"({"prompt":"Hi","voice":"Puck","style_instructions":"warmly"})"},
        {m.geminiLite, {.prompt = "Hi"}, R"({"prompt":"Hi"})"},
        {m.minimaxSpeech,
            {.prompt = "Hi",
                .options = {{"voice_setting.voice_id", "Abbess"}, {"voice_setting.emotion", "happy"},
                    {"language_boost", "Hindi"}}},
            R"({"prompt":"Hi","output_format":"url","language_boost":"Hindi",
                "voice_setting":{"voice_id":"Abbess","emotion":"happy","speed":1,"vol":1,"pitch":0}})"},
        {m.inworldSpeech, {.prompt = "Hi", .options = {{"voice", "Hélène (fr)"}}}, R"~({"text":"Hi","voice":"Hélène (fr)"})~"},
        {m.grokSpeech, {.prompt = "Hi", .options = {{"voice", "rex"}, {"language", "pt-BR"}}},
            R"({"text":"Hi","voice":"rex","language":"pt-BR","output_format":{"codec":"mp3","sample_rate":44100}})"},
        {m.fishSpeech, {.prompt = "Hi", .options = {{"reference_id", "933563129e564b19a115bedd57b7406a"}}},
            R"({"text":"Hi","reference_id":"933563129e564b19a115bedd57b7406a"})"},
        {m.sarvamSpeech, {.prompt = "Hi", .options = {{"speaker", "ritu"}, {"language_code", "ta-IN"}}},
            R"({"text":"Hi","speaker":"ritu","language_code":"ta-IN"})"},
        {m.kokoroHindi, {.prompt = "Hi"}, R"({"prompt":"Hi","voice":"hf_alpha"})"},
        {m.dia, {.prompt = "[S1] Hi"}, R"({"text":"[S1] Hi"})"},

        {m.music, {.prompt = "Jazz", .options = {{"music_length_ms", "120000"}, {"force_instrumental", "true"}}},
            R"({"prompt":"Jazz","music_length_ms":119000,"force_instrumental":true,"output_format":"mp3_44100_128"})"},
        {m.lyria, {.prompt = "Jazz"}, R"({"prompt":"Jazz"})"},
        {m.lyriaPro, {.prompt = "Jazz"}, R"({"prompt":"Jazz"})"},
        {m.minimaxMusic, {.prompt = "Jazz", .options = {{"duration", "120"}, {"lyrics", "La la"}}},
            R"({"prompt":"Jazz","duration":120,"lyrics":"La la"})"},
        {m.murekaSong, {.prompt = "Jazz", .options = {{"gender", "female"}, {"lyrics", "La la"}}},
            R"({"prompt":"Jazz","gender":"female","lyrics":"La la"})"},
        {m.murekaInstrumental, {.prompt = "Jazz"}, R"({"prompt":"Jazz"})"},
        {m.stableMusic, {.prompt = "Jazz", .options = {{"seconds_total", "190"}}}, R"({"prompt":"Jazz","seconds_total":190})"},
        {m.stableMusic3, {.prompt = "Jazz", .options = {{"duration", "380"}, {"negative_prompt", "drums"}}},
            R"({"prompt":"Jazz","duration":380,"negative_prompt":"drums"})"},

        {m.soundEffect, {.prompt = "Rain", .options = {{"duration_seconds", "22"}, {"loop", "true"}}},
            R"({"text":"Rain","duration_seconds":22,"loop":true,"output_format":"mp3_44100_128"})"},
        {m.mireloEffect, {.prompt = "Rain", .options = {{"duration", "10"}, {"negative_prompt", "wind"}}},
            R"({"prompt":"Rain","duration":10,"negative_prompt":"wind","num_samples":1,"upload_audio_format":"mp3"})"},
        {m.stableEffect, {.prompt = "Rain", .options = {{"duration", "60"}}}, R"({"prompt":"Rain","duration":60})"},
        {m.cassetteEffect, {.prompt = "Rain", .options = {{"duration", "31"}}}, R"({"prompt":"Rain","duration":5})"},
        {m.mmaudio, {.prompt = "Rain", .options = {{"duration", "8"}, {"negative_prompt", "wind"}}},
            R"({"prompt":"Rain","duration":8,"negative_prompt":"wind"})"},

        {m.clipSound, {.imageURLs = {clip}, .options = {{"duration", "60"}}},
            R"({"video_url":"https://files.example/clip.mp4","duration":60,"num_samples":2,"upload_audio_format":"mp3",
                "preserve_speech":true})"},
        {m.clipKling, {.imageURLs = {clip}, .options = {{"asmr_mode", "true"}, {"background_music_prompt", "Strings"}}},
            R"({"video_url":"https://files.example/clip.mp4","asmr_mode":true,"sound_effect_prompt":"",
                "background_music_prompt":"Strings"})"},
        {m.clipFoley, {.imageURLs = {clip}, .options = {{"negative_prompt", "wind"}}},
            R"({"video_url":"https://files.example/clip.mp4","text_prompt":"the natural sounds of what happens on screen",
                "negative_prompt":"wind"})"},
        {m.clipSoniloEffects, {.prompt = "Rain", .imageURLs = {clip}, .options = {{"keep_speech_vocal", "false"}}},
            R"({"video_url":"https://files.example/clip.mp4","prompt":"Rain","audio_format":"mp3","keep_speech_vocal":false})"},
        {m.clipMMAudio, {.imageURLs = {clip}, .options = {{"duration", "8"}}},
            R"({"video_url":"https://files.example/clip.mp4","prompt":"","duration":8,"num_steps":25})"},
        {m.clipMusic, {.imageURLs = {clip}, .options = {{"duration", "300"}}},
            R"({"video_url":"https://files.example/clip.mp4","duration":300,"num_samples":1})"},

        {m.cleanUp, {.prompt = "unused", .imageURLs = {sound}}, R"({"audio_url":"https://files.example/sound.wav"})"},
        {m.splitParts, {.imageURLs = {sound}}, R"({"audio_url":"https://files.example/sound.wav"})"},
        {m.pullOut, {.prompt = "A dog", .imageURLs = {sound}},
            R"({"audio_url":"https://files.example/sound.wav","prompt":"A dog"})"},
        {m.extendSound,
            {.prompt = "Rain", .imageURLs = {sound}, .options = {{"extend_seconds_after", "0"}, {"extend_seconds_before", "12"}}},
            R"({"audio_url":"https://files.example/sound.wav","prompt":"Rain","extend_seconds_after":0,"extend_seconds_before":12})"},
        {m.extendMusicSmall, {.prompt = "Jazz", .imageURLs = {sound}, .options = {{"extend_seconds_after", "120"}}},
            R"({"audio_url":"https://files.example/sound.wav","prompt":"Jazz","extend_seconds_after":120})"},
        {m.extendMirelo, {.imageURLs = {sound}, .options = {{"append_duration", "57"}}},
            R"({"audio_url":"https://files.example/sound.wav","append_duration":57,"num_samples":1,"upload_audio_format":"mp3",
                "ambience":false})"},
        {m.extendEffectsSmall, {.prompt = "Rain", .imageURLs = {sound}, .options = {{"negative_prompt", "wind"}}},
            R"({"audio_url":"https://files.example/sound.wav","prompt":"Rain","negative_prompt":"wind"})"},
    };
    QStringList seen;
    for (const Case &each : cases) {
        seen.append(each.model.id);
        // Both sides are written out by the same function, so a difference shows as two readable
        // texts.
        EXPECT_EQ(jsonText(each.model.body(each.inputs)).toStdString(), jsonText(parseJson(each.body)).toStdString())
            << each.model.id.toStdString();
    }
    QStringList all;
    for (const FalModel &model : m.all)
        all.append(model.id);
    // Fails when a model has no case, has more than one, or stands elsewhere in the catalogue.
    EXPECT_EQ(seen, all);
    // There are 40 cases, and the lists are equal, so 40 distinct ids mean that none is used
    // twice.
    EXPECT_EQ(QSet<QString>(all.begin(), all.end()).size(), 40);
}

TEST(BuiltInModels, SayWhetherTheyRequireAPrompt)
{
    const BuiltInModels &models = builtIn();
    // The models that work without a prompt. A model added to the catalogue is expected to require
    // one unless it is listed here or is a clip model.
    const QList<FalModel> without = models.clipModels + QList{models.cleanUp, models.splitParts, models.extendMirelo};
    for (const FalModel &model : models.all) {
        // The answer has three states: fluxSchnell leaves it unset, which differs from false.
        const auto expected = model == models.fluxSchnell ? std::nullopt : std::optional(!without.contains(model));
        EXPECT_EQ(model.promptRequired, expected) << model.id.toStdString();
    }
}

TEST(BuiltInModels, KnowWhichLengthsTheyTake)
{
    const BuiltInModels &m = builtIn();
    EXPECT_EQ(m.clipKling.clipRange(), (WholeRange{3, 20}));
    EXPECT_EQ(m.stableMusic3.clipRange(), (WholeRange{1, 380}));
    EXPECT_EQ(m.clipMMAudio.clipRange(), (WholeRange{1, 30}));
    // Being limited to a range and making the whole clip are separate answers: both models have a
    // range, but only the first makes the whole clip.
    EXPECT_TRUE(m.clipKling.makesWholeClip());
    EXPECT_FALSE(m.clipMMAudio.makesWholeClip());

    // Only positive whole numbers count, and the largest becomes the upper end: of "5", "15" and
    // "40s" that is 15. When none is left, as with "4s" and "8s" or with "-1" and "0", the range
    // is 1 to 10.
    const std::pair<QStringList, WholeRange> others[] = {
        {{"5", "15", "40s"}, {1, 15}}, {{"4s", "8s"}, {1, 10}}, {{"-1", "0"}, {1, 10}}, {{}, {1, 10}}};
    for (const auto &[values, range] : others) {
        const FalModel model{.settings = {{{.field = "duration", .values = values}}}};
        EXPECT_EQ(model.clipRange(), range) << values.join(u' ').toStdString();
    }
    // A model without a duration setting gets the same range as one whose values are of no use.
    EXPECT_EQ(FalModel().clipRange(), (WholeRange{1, 10}));
}

// Works out the shared settings both ways round and reports a difference, so callers that compare
// the result check symmetry as well. It suits pairs whose result doesn't depend on which model
// comes first.
static QList<FalModel::Setting> inAnyOrder(const FalModel &a, const FalModel &b)
{
    const auto shared = FalModel::sharedSettings({a, b});
    EXPECT_EQ(shared, FalModel::sharedSettings({b, a}));
    return shared;
}

TEST(BuiltInModels, ShareTheSettingsThatAllOfThemOffer)
{
    const BuiltInModels &m = builtIn();
    EXPECT_TRUE(FalModel::sharedSettings({}).isEmpty());
    // A model without settings shares nothing, and it empties the result for a whole group too, as
    // the case with three models shows.
    EXPECT_TRUE(FalModel::sharedSettings({m.fluxSchnell}).isEmpty());
    // A single model shares its own settings, unchanged.
    EXPECT_EQ(FalModel::sharedSettings({m.nanoBanana2}), m.nanoBanana2.settings);
    EXPECT_EQ(inAnyOrder(m.elevenV4, m.speech), m.speech.settings);
    EXPECT_TRUE(inAnyOrder(m.grokSpeech, m.elevenV4).isEmpty());
    EXPECT_TRUE(FalModel::sharedSettings({m.elevenV4, m.fluxSchnell, m.speech}).isEmpty());

    const auto effects = inAnyOrder(m.cassetteEffect, m.mmaudio);
    // Stops here if the list is empty, because the lines below read its first entry.
    ASSERT_EQ(effects.size(), 1);
    // Only values that both models offer remain.
    EXPECT_EQ(effects[0].values, (QStringList{"2", "5", "30"}));
    // The setting itself stays although no default is left for it.
    EXPECT_EQ(effects[0].defaultValue, std::nullopt);
    // A default that one model lacks doesn't come back with the next.
    EXPECT_EQ(FalModel::sharedSettings({m.stableEffect, m.mireloEffect, m.stableEffect})[0].defaultValue, std::nullopt);

    // A copy of extendSound with other settings, to see what is kept when two models describe the
    // same fields differently.
    FalModel other = m.extendSound;
    other.settings = {
        {{.field = "extend_seconds_before", .label = "Before", .kind = FalModel::Setting::Kind::choice, .values = {"5"}},
            {.field = "extend_seconds_after", .label = "After", .kind = FalModel::Setting::Kind::number, .values = {"60", "5"}}}};
    // Of the two fields only the one for the end is shared. In the other model the one for the
    // beginning is a choice, with 5 as its single value, and it drops out.
    FalModel::Setting expected = m.extendSound.settingList()[0];
    // The result has 5 before 60 although the other model lists 60 first; everything else but the
    // default comes from extendSound, which is passed first.
    expected.values = {"5", "60"};
    expected.defaultValue.reset();
    EXPECT_EQ(FalModel::sharedSettings({m.extendSound, other}), QList{expected});
}

TEST(BuiltInModels, ClipModelsStandInTheirOrder)
{
    const BuiltInModels &m = builtIn();
    // The model for music comes after those for effects.
    EXPECT_EQ(m.clipModels, m.clipEffectModels + QList{m.clipMusic});
    // This list also takes in models that other lists hold, so a model can stand in several lists.
    EXPECT_EQ(m.clipMusicModels, (QList{m.clipMusic, m.clipKling, m.stableMusic3, m.music}));
    // The first three sound tools do something else; the rest are the extending models in the same
    // order.
    EXPECT_EQ(m.soundTools.mid(3), m.extendModels);
    // The first two entries are the image models, as the cases above show. An image model added
    // there moves the start of the audio models and changes this number.
    EXPECT_EQ(m.all.mid(2), m.audio + m.soundTools);
}
