/*
 * Defines the built-in models in code: their endpoints, settings, text inputs and limits. Small
 * helpers make the settings that recur, and a wrapper for each category fills in what its models
 * share. builtIn() runs the functions one after another on a single object, once, and hands out
 * the same constant result from then on. The lists come last because they hold copies of the
 * finished models, so a change to a model after addLists() would not reach them.
 */
#include "model/built_in_models.h"

#include "model/audio_voice.h"

using Setting = FalModel::Setting;
using TextInput = FalModel::TextInput;

// Shared by the ElevenLabs definitions that take this setting as one string. Grok's output_format
// is an object instead, so it has its own JSON.
static const char *const mp3Format = R"({"output_format":"mp3_44100_128"})";

// Without `first` the setting has no default, as with the emotion of MiniMax and the singer of
// Mureka. Nothing here checks that `first` is among the values.
static Setting choice(const QString &field, const QString &label, const QStringList &values, std::optional<QString> first = {})
{
    return {.field = field, .label = label, .kind = Setting::Kind::choice, .values = values, .defaultValue = first};
}

// The two states are kept as the texts "true" and "false", since values and defaults are strings
// for every kind of setting.
static Setting toggle(const QString &field, const QString &label, bool on)
{
    return {
        .field = field,
        .label = label,
        .kind = Setting::Kind::toggle,
        .values = {"true", "false"},
        .defaultValue = on ? "true" : "false",
    };
}

// The unit is the one that the field takes: "music_length_ms" counts milliseconds, the others
// count seconds. `lengths` are the values offered and `usual` is the default, which should be one
// of them. `accepts` can be wider than what is offered; left out, the setting carries no range.
static Setting length(
    const QString &field, const QList<int> &lengths, int usual, std::optional<WholeRange> accepts = std::nullopt)
{
    Setting setting{
        .field = field,
        .label = "Length",
        .kind = Setting::Kind::number,
        .defaultValue = QString::number(usual),
        .accepts = accepts,
    };
    for (const int length : lengths)
        setting.values.append(QString::number(length));
    return setting;
}

// Counts from 1 up to and including `longest`, so upTo(3) gives 1, 2, 3. Zero or less gives an
// empty list.
static QList<int> upTo(int longest)
{
    QList<int> lengths;
    for (int length = 1; length <= longest; ++length)
        lengths.append(length);
    return lengths;
}

// AudioVoice finds this setting by the label "Voice" and the kind choice, so changing either here
// would leave models without voices there. Only the ids are taken over; names and descriptions are
// looked up again by id. `first` must be spelt exactly like one of the ids.
static Setting voice(const QString &field, const QList<AudioVoice> &voices, const QString &first)
{
    QStringList ids;
    for (const AudioVoice &each : voices)
        ids.append(each.id);
    return choice(field, "Voice", ids, first);
}

// Fits only models that call this input "negative_prompt". The placeholder and the limit in
// characters of text are left to the caller.
static TextInput leaveOut(const QString &placeholder, qint64 limit)
{
    return {.field = "negative_prompt", .label = "Leave out", .placeholder = placeholder, .limit = limit};
}

// These two don't go through a wrapper as the sound models do, so the category and the prompt's
// flags are written out.
static void addImageModels(BuiltInModels &models)
{
    // Sized by proportion: the field takes one of the listed ratios, and the resolution is a
    // setting of its own.
    models.nanoBanana2 = {
        .id = "fal-ai/nano-banana-2",
        .name = "Nano Banana 2",
        .category = "text-to-image",
        .summary = "Google · fast, strong all-rounder",
        .hasPrompt = true,
        .promptRequired = true,
        .settings = {{choice("resolution", "Resolution", {"0.5K", "1K", "2K", "4K"}, "1K")}},
        .maxCount = 4,
        .sizing = {FalModel::Sizing::Kind::aspect, "aspect_ratio",
            {"auto", "21:9", "16:9", "3:2", "4:3", "5:4", "1:1", "4:5", "3:4", "2:3", "9:16", "4:1", "1:4", "8:1", "1:8"}},
        .hasSeed = true,
        .pngOutput = true,
    };
    // Sized by dimensions, so there is no list of ratios. promptRequired stays unset, as no
    // wrapper fills it in.
    models.fluxSchnell = {
        .id = "fal-ai/flux/schnell",
        .name = "FLUX.1 Schnell",
        .category = "text-to-image",
        .summary = "Fast text-to-image drafts.",
        .hasPrompt = true,
        .maxCount = 4,
        .sizing = {FalModel::Sizing::Kind::dimensions, "image_size"},
        .hasSeed = true,
        .pngOutput = true,
    };
}

// What the sound models of one category have in common.
static FalModel fromText(const QString &category, FalModel model)
{
    // Category, output and hasPrompt are overwritten whatever the model says, so setting them in a
    // definition that passes through here has no effect.
    model.category = category;
    model.output = MediaType::audio;
    model.hasPrompt = true;
    // Only an unset value becomes true. A false that was set before stays, which the clip models
    // depend on.
    model.promptRequired = model.promptRequired.value_or(true);
    return model;
}

// Another endpoint that takes the same.
static FalModel sibling(FalModel model, const QString &id, const QString &name, const QString &summary)
{
    // Everything else is copied, settings, defaults, limits and billing included. The first model
    // must therefore be complete before this is called, and a later change to it doesn't reach the
    // copy.
    model.id = id;
    model.name = name;
    model.summary = summary;
    return model;
}

// Two of these models are siblings, so each has to come after the one it copies. The voices come
// from the AudioVoice tables, which are built when they are first asked for here.
static void addSpeechModels(BuiltInModels &models)
{
    // Takes a whole FalModel, so that a definition can be written as a braced list with just the
    // members that differ.
    const auto speech = [](const FalModel &model) { return fromText("text-to-speech", model); };

    models.elevenV4 = speech({
        .id = "elevenlabs/tts/eleven-v4",
        .name = "Eleven v4",
        .summary = "ElevenLabs · most expressive; acts out cues like [whispers]",
        .settings = {{voice("voice", AudioVoice::eleven(), "Rachel")}},
        .defaultsJSON = mp3Format,
        .promptField = "text",
        .promptLimit = 5000,
    });
    // Copied from elevenV4, so it has the same voices, default, MP3 format and text limit.
    models.speech = sibling(models.elevenV4, "elevenlabs/tts/eleven-v4-turbo", "Eleven v4 Turbo",
        "ElevenLabs · natural and quick, for narration and voice-overs");
    // Has no voice setting, as each line of the text starts with its speaker's name.
    // AudioVoice::offered() therefore gives an empty list for it.
    models.elevenDialogue = speech({
        .id = "fal-ai/elevenlabs/text-to-dialogue/eleven-v3",
        .name = "ElevenLabs Dialogue",
        .summary = "ElevenLabs · a scene for several voices; start each line with a name",
        .dialogue = true,
        .promptLimit = 5000,
    });
    // The direction is a text input beside the prompt, with its own field and limit, so it doesn't
    // use up any of the prompt's 5000.
    models.geminiSpeech = speech({
        .id = "google/gemini-3.8-flash-tts",
        .name = "Gemini 3.8 Flash TTS",
        .summary = "Google · takes directions on how to speak: mood, pace, accent",
        .settings = {{voice("voice", AudioVoice::gemini(), "Kore")}},
        .promptLimit = 5000,
        .texts = {{{
            .field = "style_instructions",
            .label = "Direction",
            .placeholder = "How to say it. For example: warmly and slowly, like a bedtime story.",
            .limit = 500,
        }}},
    });
    models.geminiLite = sibling(models.geminiSpeech, "google/gemini-3.8-flash-lite-tts", "Gemini 3.8 Flash Lite TTS",
        "Google · Gemini's voices and directions, for less");
    // The dots in the fields match the nesting in the defaults: "voice_setting.voice_id" is
    // voice_id within voice_setting. "Wise_Woman" stands in both places and should be changed in
    // both. The languages are full names here, so they need no entry in
    // AudioVoice::languageNames().
    models.minimaxSpeech = speech({
        .id = "fal-ai/minimax/speech-2.8-hd",
        .name = "MiniMax Speech 2.8 HD",
        .summary = "MiniMax · lifelike, with emotions; Hindi and 35 more languages",
        .settings = {{
            voice("voice_setting.voice_id", AudioVoice::minimax(), "Wise_Woman"),
            choice("voice_setting.emotion", "Emotion", {"neutral", "happy", "sad", "angry", "fearful", "surprised"}),
            choice("language_boost", "Language",
                {"auto", "English", "Hindi", "Arabic", "Chinese", "French", "German", "Indonesian", "Italian", "Japanese",
                    "Korean", "Malay", "Portuguese", "Russian", "Spanish", "Thai", "Turkish", "Vietnamese"},
                "auto"),
        }},
        .defaultsJSON = R"({"output_format":"url","voice_setting":{"voice_id":"Wise_Woman","speed":1,"vol":1,"pitch":0}})",
        .promptLimit = 5000,
    });
    // The default has the form that AudioVoice::inworld() builds from a name and a code. "Craig"
    // alone would match no id.
    models.inworldSpeech = speech({
        .id = "fal-ai/inworld-tts",
        .name = "Inworld TTS-1.5 Max",
        .summary = "Inworld · natural and low-priced; English, Hindi and 12 more languages",
        .settings = {{voice("voice", AudioVoice::inworld(), "Craig (en)")}},
        .promptField = "text",
        .promptLimit = 2000,
    });
    // Apart from "auto", the language codes all have an entry in AudioVoice::languageNames(). A
    // new code should get one too.
    models.grokSpeech = speech({
        .id = "xai/tts/v1",
        .name = "Grok TTS",
        .summary = "xAI · expressive and low-priced; takes cues like [pause] and <whisper>",
        .settings = {{
            voice("voice", AudioVoice::grok(), "eve"),
            choice("language", "Language",
                {"auto", "en", "hi", "bn", "ar-EG", "ar-SA", "ar-AE", "zh", "fr", "de", "id", "it", "ja", "ko", "pt-BR", "pt-PT",
                    "ru", "es-MX", "es-ES", "tr", "vi"},
                "auto"),
        }},
        .defaultsJSON = R"({"output_format":{"codec":"mp3","sample_rate":44100}})",
        .promptField = "text",
        .promptLimit = 5000,
    });
    // Takes the first voice of the table instead of repeating its id, so the default can't differ
    // from the table.
    models.fishSpeech = speech({
        .id = "fish-audio/s2.1-pro",
        .name = "Fish Audio S2.1 Pro",
        .summary = "Fish Audio · natural and expressive; English, Hindi, Bengali and more",
        .settings = {{voice("reference_id", AudioVoice::fish(), AudioVoice::fish().first().id)}},
        .promptField = "text",
        .promptLimit = 5000,
    });
    // The eleven codes all carry a region, unlike those of Grok; "hi-IN" and "hi" aren't
    // interchangeable.
    models.sarvamSpeech = speech({
        .id = "sarvam/bulbul-v3",
        .name = "Sarvam Bulbul v3",
        .summary = "Sarvam · Indian voices in 11 Indian languages",
        .settings = {{
            voice("speaker", AudioVoice::sarvam(), "shubh"),
            choice("language_code", "Language",
                {"hi-IN", "en-IN", "bn-IN", "gu-IN", "kn-IN", "ml-IN", "mr-IN", "od-IN", "pa-IN", "ta-IN", "te-IN"}, "hi-IN"),
        }},
        .promptField = "text",
        .promptLimit = 2500,
    });
    // "hf_alpha" is both the setting's default and part of the JSON, so the two have to be changed
    // together.
    models.kokoroHindi = speech({
        .id = "fal-ai/kokoro/hindi",
        .name = "Kokoro Hindi",
        .summary = "Kokoro · native Hindi voices, clear and quick",
        .settings = {{voice("voice", AudioVoice::kokoroHindi(), "hf_alpha")}},
        .defaultsJSON = R"({"voice":"hf_alpha"})",
        .promptLimit = 5000,
        .billedEvery = 1000,
    });
    // No voice setting: the text itself marks who speaks, with [S1] and [S2].
    models.dia = speech({
        .id = "fal-ai/dia-tts",
        .name = "Dia",
        .summary = "Nari Labs · a two-voice dialogue; mark lines [S1] and [S2]",
        .promptField = "text",
        .promptLimit = 5000,
    });
}

// Where a model has no length setting, as with Lyria and Mureka, the user can't choose one. The
// others differ in field, unit and range, so each definition names its own.
static void addMusicModels(BuiltInModels &models)
{
    const auto music = [](const FalModel &model) { return fromText("text-to-music", model); };

    // The lengths are milliseconds: 30000 is the usual half minute. Up to 180000, three minutes,
    // is offered, while the range accepts up to 300000, five minutes.
    models.music = music({
        .id = "elevenlabs/music/v2.5",
        .name = "ElevenLabs Music v2.5",
        .summary = "ElevenLabs · songs with vocals or instrumentals, up to three minutes",
        .settings = {{
            length("music_length_ms", {10000, 30000, 60000, 120000, 180000}, 30000, WholeRange{10000, 300000}),
            toggle("force_instrumental", "Instrumental", false),
        }},
        .defaultsJSON = mp3Format,
        .billedPerMinute = true,
    });
    models.lyria = music({
        .id = "google/lyria-3.5",
        .name = "Lyria 3.5",
        .summary = "Google · rich, polished tracks; the model sets the length",
        .promptLimit = 5000,
    });
    models.lyriaPro = music({
        .id = "fal-ai/lyria3/pro",
        .name = "Lyria 3 Pro",
        .summary = "Google · Lyria's top model; the model sets the length",
        .promptLimit = 5000,
    });
    // Needs two texts: the lyrics are marked as required, and the prompt becomes so in fromText().
    models.minimaxMusic = music({
        .id = "minimax/music-3",
        .name = "MiniMax Music 3",
        .summary = "MiniMax · full songs sung to your own lyrics",
        .settings = {{length("duration", {30, 60, 120, 180}, 60)}},
        .texts = {{{
            .field = "lyrics",
            .label = "Lyrics",
            .placeholder = "The words to sing, a line at a time. Section marks such as [Verse] and [Chorus] help.",
            .required = true,
            .limit = 3000,
        }}},
    });
    // Built ahead of the model because choice() has no parameter for onlyWith.
    Setting singer = choice("gender", "Singer", {"female", "male"});
    // Names the field of the lyrics input in the model below, so that the singer goes with the
    // lyrics. If that field is renamed, this has to follow.
    singer.onlyWith = "lyrics";
    // Unlike those of MiniMax, the lyrics aren't required, so only the prompt has to be filled in.
    models.murekaSong = music({
        .id = "mureka/api/generate/song",
        .name = "Mureka 9.5 Song",
        .summary = "Mureka · full songs with vocals, to your lyrics or its own",
        .settings = {{singer}},
        .promptLimit = 2000,
        .texts = {{{
            .field = "lyrics",
            .label = "Lyrics",
            .placeholder = "Optional: the words to sing, a line at a time, with [Verse] and [Chorus]. "
                           "Left empty, the model writes its own.",
            .limit = 5000,
        }}},
    });
    // Shares no definition with the song model: it has neither lyrics nor a singer, and its prompt
    // limit is 1024 instead of 2000.
    models.murekaInstrumental = music({
        .id = "mureka/api/generate/instrumental",
        .name = "Mureka 9.5 Instrumental",
        .summary = "Mureka · instrumental tracks in many styles",
        .promptLimit = 1024,
    });
    models.stableMusic = music({
        .id = "fal-ai/stable-audio-25/text-to-audio",
        .name = "Stable Audio 2.5",
        .summary = "Stability AI · instrumentals and loops, made quickly",
        .settings = {{length("seconds_total", {10, 30, 60, 120, 190}, 30)}},
    });
    // The range goes on to 380 seconds, which is 6 min 20 s, though the longest length offered is
    // 300.
    models.stableMusic3 = music({
        .id = "fal-ai/stable-audio-3/medium/text-to-audio",
        .name = "Stable Audio 3",
        .summary = "Stability AI · instrumentals, loops and textures, up to five minutes",
        .settings = {{length("duration", {10, 30, 60, 120, 180, 300}, 30, WholeRange{1, 380})}},
        .texts = {{leaveOut("What the music should not have. For example: drums, vocals.", 500)}},
    });
}

// All of these go by a text alone; the models that take a clip are made in addClipModels(). Each
// list of lengths ends at the maximum that the model's summary states.
static void addEffectModels(BuiltInModels &models)
{
    const auto effect = [](const FalModel &model) { return fromText("text-to-sound-effect", model); };
    // Shared by the Mirelo and MMAudio definitions, so a change to the wording or the limit
    // affects both.
    const TextInput leaveOutSounds = leaveOut("Sounds to keep out. For example: music, voices.", 300);

    // Alone among the effects in having a loop toggle, which starts switched off.
    models.soundEffect = effect({
        .id = "fal-ai/elevenlabs/sound-effects/v2",
        .name = "ElevenLabs Sound Effects v2",
        .summary = "ElevenLabs · crisp single effects, and the only one that loops, up to 22 seconds",
        .settings = {{length("duration_seconds", {2, 5, 10, 15, 22}, 5), toggle("loop", "Seamless loop", false)}},
        .defaultsJSON = mp3Format,
        .promptField = "text",
        .promptLimit = 450,
    });
    models.mireloEffect = effect({
        .id = "mirelo-ai/sfx2.0/text-to-audio",
        .name = "Mirelo SFX 2.0",
        .summary = "Mirelo · steady scenes and long ambiences rather than single events, up to two minutes",
        .settings = {{length("duration", {2, 5, 10, 20, 30, 60, 120}, 10)}},
        .defaultsJSON = R"({"num_samples":1,"upload_audio_format":"mp3"})",
        .promptLimit = 2000,
        .texts = {{leaveOutSounds}},
    });
    models.stableEffect = effect({
        .id = "fal-ai/stable-audio-3/small/sfx/text-to-audio",
        .name = "Stable Audio 3 SFX",
        .summary = "Stability AI · follows distinct events best, such as barks or knocks, up to two minutes",
        .settings = {{length("duration", {2, 5, 10, 20, 30, 60, 120}, 5)}},
    });
    // The JSON repeats the usual length of 5, as a number where the setting holds it as text. Both
    // should change together.
    models.cassetteEffect = effect({
        .id = "cassetteai/sound-effects-generator",
        .name = "CassetteAI SFX",
        .summary = "CassetteAI · quick textures in about a second, for drafts, up to 30 seconds",
        .settings = {{length("duration", {2, 5, 10, 20, 30}, 5)}},
        .defaultsJSON = R"({"duration":5})",
    });
    models.mmaudio = effect({
        .id = "fal-ai/mmaudio-v2/text-to-audio",
        .name = "MMAudio v2",
        .summary = "MMAudio · steady textures and ambiences at the lowest price, up to 30 seconds",
        .settings = {{length("duration", {2, 5, 8, 15, 30}, 8)}},
        .texts = {{leaveOutSounds}},
    });
}

// Every model here takes a clip and gives a sound, and none requires a prompt. They form a
// category of their own, "video-to-audio", also where the same maker has a text-only model above.
static void addClipModels(BuiltInModels &models)
{
    // promptRequired has to be false before fromText() runs, which would otherwise make it true.
    // The clip travels in imageInput under the field "video_url", and videoInput marks it as a
    // clip rather than a picture.
    const auto forClip = [](FalModel model) {
        model.promptRequired = false;
        model.imageInput = {FalModel::ImageInput::Kind::single, "video_url", true};
        model.videoInput = true;
        return fromText("video-to-audio", model);
    };
    const TextInput leaveOutSounds = leaveOut("Sounds to keep out, such as music, voices.", 300);

    // Offers each whole second from 1 to 60, so that the length can follow that of the clip.
    models.clipSound = forClip({
        .id = "mirelo-ai/sfx2.0/video-to-audio",
        .name = "Mirelo SFX 2.0",
        .summary = "Mirelo · sound effects that follow the action, keeping any speech, up to a minute",
        .settings = {{length("duration", upTo(60), 10)}},
        .defaultsJSON = R"({"num_samples":2,"upload_audio_format":"mp3","preserve_speech":true})",
        .promptField = "text_prompt",
    });
    // Effects and music have a text each. Both fields also stand in the defaults as empty strings,
    // so the names must be the same in the JSON, in promptField and in the text input. There is no
    // length setting.
    models.clipKling = forClip({
        .id = "fal-ai/kling-video/video-to-audio",
        .name = "Kling Video to Audio",
        .summary = "Kling · effects and background music together, one price a clip of 3 to 20 seconds",
        .settings = {{toggle("asmr_mode", "Close, detailed sound (ASMR)", false)}},
        .defaultsJSON = R"({"sound_effect_prompt":"","background_music_prompt":""})",
        .promptField = "sound_effect_prompt",
        .promptLimit = 200,
        .texts = {{{
            .field = "background_music_prompt",
            .label = "Music",
            .placeholder = "Optional: music to play under it, such as “tense strings”. Leave empty for none.",
            .limit = 200,
        }}},
    });
    // The defaults hold a wording for "text_prompt" and "negative_prompt", the same two fields
    // that the prompt and the text input use.
    models.clipFoley = forClip({
        .id = "fal-ai/hunyuan-video-foley",
        .name = "Hunyuan Video Foley",
        .summary = "Tencent · Foley that follows each movement on screen, up to a minute",
        .defaultsJSON =
            R"({"text_prompt":"the natural sounds of what happens on screen","negative_prompt":"noisy, harsh, music"})",
        .promptField = "text_prompt",
        .promptLimit = 500,
        .billedEvery = 10,
        .texts = {{leaveOutSounds}},
    });
    // The toggle and the JSON both start with the speech kept. They name the same field, so a new
    // default belongs in both.
    models.clipSoniloEffects = forClip({
        .id = "sonilo/v1.1/video-to-sound-effects",
        .name = "Sonilo Video to Sound Effects",
        .summary = "Sonilo · effects timed to each scene, keeping speech, up to a minute",
        .settings = {{toggle("keep_speech_vocal", "Keep the clip's speech", true)}},
        .defaultsJSON = R"({"audio_format":"mp3","keep_speech_vocal":true})",
        .promptLimit = 500,
        .billedEvery = 10,
    });
    // A different endpoint from the MMAudio model for text, with lengths to the second: 1 to 30,
    // usually 8.
    models.clipMMAudio = forClip({
        .id = "fal-ai/mmaudio-v2",
        .name = "MMAudio v2",
        .summary = "MMAudio · quick, low-cost sound for drafts, up to 30 seconds",
        .settings = {{length("duration", upTo(30), 8)}},
        .defaultsJSON = R"({"prompt":"","num_steps":25})",
        .promptLimit = 500,
        .texts = {{leaveOutSounds}},
    });
    // upTo(300) allows for clips of up to five minutes and makes 300 values.
    models.clipMusic = forClip({
        .id = "sonilo/v1.1/video-to-music",
        .name = "Sonilo Video to Music",
        .summary = "Sonilo · music scored to the clip's cuts and motion",
        .settings = {{length("duration", upTo(300), 10)}},
        .defaultsJSON = R"({"num_samples":1})",
        .billedEvery = 10,
    });
}

// These work on an existing sound. Some need a description of what to do and some take no text at
// all, so hasPrompt is left to each definition, which is why fromText() isn't used.
static void addSoundTools(BuiltInModels &models)
{
    // The sound travels in imageInput under "audio_url", and audioInput marks it as a sound.
    // promptRequired becomes true unless the definition says otherwise, so a tool that works
    // without words must set it to false.
    const auto tool = [](FalModel model) {
        model.category = "audio-to-audio";
        model.output = MediaType::audio;
        model.imageInput = {FalModel::ImageInput::Kind::single, "audio_url", true};
        model.audioInput = true;
        model.promptRequired = model.promptRequired.value_or(true);
        return model;
    };

    // Has nothing to be told, so promptRequired is set to false against the wrapper's default.
    models.cleanUp = tool({
        .id = "veed/clean-audio",
        .name = "Clean Up Speech",
        .summary = "VEED · takes out background noise and room echo, and evens the level",
        .promptRequired = false,
        .billedPerMinute = true,
    });
    models.splitParts = tool({
        .id = "fal-ai/demucs",
        .name = "Split into Parts",
        .summary = "Demucs · vocals, drums, bass, guitar, piano and the rest, each as a sound of its own",
        .promptRequired = false,
    });
    // The prompt names the sound to separate, so it stays required through the wrapper.
    models.pullOut = tool({
        .id = "fal-ai/sam-audio/separate",
        .name = "Pull Out a Sound",
        .summary = "SAM Audio · the sound you describe, and everything else, as two sounds",
        .hasPrompt = true,
        .promptLimit = 300,
        .billedEvery = 30,
    });
    // Two lengths, one for each end of the sound. Their ranges start at 0, which isn't among the
    // offered lengths, so either end can be left as it is.
    models.extendSound = tool({
        .id = "fal-ai/stable-audio-3/medium/audio-outpainting",
        .name = "Stable Audio 3",
        .summary = "Stability AI · carries music or a sound on, before or after, up to 6 min 20 s in all",
        .hasPrompt = true,
        .settings = {{
            length("extend_seconds_after", {5, 10, 20, 30, 60, 120}, 10, WholeRange{0, 120}),
            length("extend_seconds_before", {5, 10, 20, 30, 60, 120}, 10, WholeRange{0, 120}),
        }},
        .promptLimit = 2000,
        .texts = {{leaveOut("What should not appear. For example: vocals, drums.", 300)}},
    });
    // Keeps both lengths with their range of 0 to 120, and the inputs, of extendSound.
    models.extendMusicSmall = sibling(models.extendSound, "fal-ai/stable-audio-3/small/music/audio-outpainting",
        "Stable Audio 3 Small Music", "Stability AI · made for music, quicker and lower-cost, up to 2 minutes added");
    // Adds at the end only. The limit of 57 fits the shortest sound: 3 seconds and 57 more make
    // the full minute. The prompt can be left empty, unlike with the Stable Audio models.
    models.extendMirelo = tool({
        .id = "mirelo-ai/sfx1.6/extend-audio",
        .name = "Mirelo SFX 1.6 Extend",
        .summary = "Mirelo · a natural tail for a sound effect of 3 to 59 seconds, a minute in all",
        .hasPrompt = true,
        .promptRequired = false,
        .settings = {{length("append_duration", {5, 10, 20, 30, 45, 57}, 10, WholeRange{0, 57})}},
        .defaultsJSON = R"({"num_samples":1,"upload_audio_format":"mp3","ambience":false})",
        .promptField = "text_prompt",
        .promptLimit = 500,
    });
    // Copied from extendSound, not from the Mirelo model just above, so it also adds at both ends
    // and requires a prompt.
    models.extendEffectsSmall = sibling(models.extendSound, "fal-ai/stable-audio-3/small/sfx/audio-outpainting",
        "Stable Audio 3 Small SFX", "Stability AI · made for sound effects, low-cost, up to 2 minutes added");
}

// Puts copies of the models into lists, in the order in which they are to appear. A model that is
// defined but not entered here is missing from `all`. The lists build on each other, so
// extendModels has to come before soundTools, and clipEffectModels before clipModels.
static void addLists(BuiltInModels &m)
{
    m.extendModels = {m.extendSound, m.extendMusicSmall, m.extendMirelo, m.extendEffectsSmall};
    m.soundTools = QList{m.cleanUp, m.splitParts, m.pullOut} + m.extendModels;
    m.clipEffectModels = {m.clipSound, m.clipKling, m.clipFoley, m.clipSoniloEffects, m.clipMMAudio};
    m.clipModels = m.clipEffectModels + QList{m.clipMusic};
    // Mixes two sorts: the first two take the clip itself, the last two only a text. That is why
    // this list isn't added to `audio` below, where all four would appear a second time.
    m.clipMusicModels = {m.clipMusic, m.clipKling, m.stableMusic3, m.music};

    // This order is independent of the one in models(AudioKind), where speech comes before
    // elevenV4. A new model has to be entered in both places.
    const QList speech{m.elevenV4, m.speech, m.elevenDialogue, m.geminiSpeech, m.geminiLite, m.minimaxSpeech, m.inworldSpeech,
        m.grokSpeech, m.fishSpeech, m.sarvamSpeech, m.kokoroHindi, m.dia};
    const QList music{
        m.music, m.lyria, m.lyriaPro, m.minimaxMusic, m.murekaSong, m.murekaInstrumental, m.stableMusic, m.stableMusic3};
    const QList effects{m.soundEffect, m.mireloEffect, m.stableEffect, m.cassetteEffect, m.mmaudio};
    // 12 for speech, 8 for music, 5 for effects and 6 for clips make 31. With 2 for images and 7
    // sound tools, `all` has 40, each of them once.
    m.audio = speech + music + effects + m.clipModels;
    m.all = QList{m.nanoBanana2, m.fluxSchnell} + m.audio + m.soundTools;
}

// Every caller gets the same object, which lives until the program ends, so references into it
// stay valid.
const BuiltInModels &builtIn()
{
    // Built by the first call, while other threads wait for it. Nothing that runs in here may call
    // builtIn() again, as a static must not be entered while it is being initialised; that rules
    // out models() and audioKindOf().
    static const BuiltInModels models = [] {
        BuiltInModels made;
        addImageModels(made);
        addSpeechModels(made);
        addMusicModels(made);
        addEffectModels(made);
        addClipModels(made);
        addSoundTools(made);
        // Must stay last: before this point the lists would copy models that are still empty.
        addLists(made);
        return made;
    }();
    return models;
}
