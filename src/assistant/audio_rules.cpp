/*
 * Puts together what a language model is told before it writes the texts for one sound model. The
 * constructor does the work: it picks a branch by the model's ID or its kind, the branch starts
 * m_text and adds to it, and close() ends it with limits and the keys of the reply. One model gets
 * a text that is complete by itself and skips close(). Many sentences are built from several
 * pieces, so a full stop may come from a later step than the words before it. m_keys grows along
 * with m_text and has to be complete before close() lists it.
 */
#include "assistant/audio_rules.h"

#include "base/text.h"
#include "model/audio_kind.h"
#include "model/audio_length.h"
#include "model/audio_voice.h"
#include "model/built_in_models.h"

#include <algorithm>

// The wording was tried on the language model: a change of a word may change what it does.

using Options = QMap<QString, QString>;

namespace {

class AudioRules {
public:
    AudioRules(const FalModel &model, const Options &options);
    QString text() const { return m_text; }

private:
    void voice();
    QString languageName() const;
    void music();
    void lyrics(bool required);
    void effect();
    void longerTail();
    void continuation();
    void clip();
    void close();

    template<class... Models>
    bool is(const Models &...models) const
    {
        return ((m_model.id == models.id) || ...);
    }
    // Null if the model takes no such text. The pointer leads into the model's own list, so it is
    // good for as long as the model is.
    const FalModel::TextInput *input(const QString &field) const
    {
        const auto found = std::ranges::find(m_model.textList(), field, &FalModel::TextInput::field);
        return found == m_model.textList().end() ? nullptr : &*found;
    }
    bool isOn(const QString &option) const { return m_options.value(option) == u"true"; }
    // Rules and key go in together: close() lists m_keys as the keys of the reply, so a text
    // described without its key would be missing there.
    void alsoWrite(const QString &field, const QString &rules)
    {
        m_text += rules;
        m_keys.append(field);
    }

    const BuiltInModels &m_known = builtIn();
    // The model and the options are held by reference, so both must outlive this object.
    // audioRules uses it within one expression.
    const FalModel &m_model;
    const Options &m_options;
    std::optional<QString> m_length; // "30 s"
    QStringList m_keys{u"text"_s};   // of the reply
    QString m_text;
};

} // namespace

// The first setting, in the model's order, whose field is in this list decides. The default stands
// in for a missing option only: one that is there but empty goes to audioLength as it is. A model
// with none of these fields has no length, and the sentences that would name it leave it out.
static std::optional<QString> lengthOf(const FalModel &model, const Options &options)
{
    static const QStringList fields{"duration", "duration_seconds", "seconds_total", "music_length_ms", "extend_seconds_after"};
    for (const FalModel::Setting &setting : model.settingList()) {
        if (fields.contains(setting.field))
            return audioLength(setting.field, options.value(setting.field, setting.defaultValue.value_or(QString())));
    }
    return std::nullopt;
}

AudioRules::AudioRules(const FalModel &model, const Options &options)
    : m_model(model)
    , m_options(options)
    , m_length(lengthOf(model, options))
{
    // This return skips close(), so the text names its one key itself, and neither a scene nor a
    // limit on characters is added.
    if (is(m_known.pullOut)) {
        m_text =
            u"You write the description for an AI model that pulls one sound out of a recording and leaves the rest. Name the "
            "one sound to keep, as a short noun phrase of two to six words: its source and what it is doing, such as \"a man "
            "speaking\", \"dog barking\", \"acoustic guitar\" or \"rain on a window\". Keep the user's choice of sound. No "
            "adjectives about quality, no list of several sounds, no sentence. Reply with one JSON object and nothing else, "
            "with the key \"text\". No markdown."_s;
        return;
    }
    // The order of the tests matters: models known by ID come first, so that their kind can't send
    // them to voice() or music(). What is left goes by kind, and effect() takes the rest, a model
    // without a known kind among them.
    const std::optional<AudioKind> kind = audioKindOf(model.id);
    if (is(m_known.extendMirelo))
        longerTail();
    else if (is(m_known.extendSound, m_known.extendMusicSmall, m_known.extendEffectsSmall))
        continuation();
    else if (std::ranges::count(m_known.clipModels, model.id, &FalModel::id) > 0)
        clip();
    else if (kind == AudioKind::voice)
        voice();
    else if (kind == AudioKind::music)
        music();
    else
        effect();
    close();
}

void AudioRules::longerTail()
{
    m_text = u"You write the prompt for an AI model that gives a sound effect a longer, natural tail."_s;
    if (m_options.contains(u"source"_s))
        m_text += u" The sound was made from this description: \"%1\"."_s.arg(m_options[u"source"_s]);
    m_text += u" Keep the user's intent. Say how the sound carries on and how it settles or fades: the same source and space, "
              "what changes, how it ends. Under 25 words."_s;
}

void AudioRules::continuation()
{
    m_text = u"You write the prompt for an AI model that continues an existing sound or piece of music past its end."_s;
    if (m_options.contains(u"source"_s))
        m_text += u" The sound being continued was made from this description: \"%1\"."_s.arg(m_options[u"source"_s]);
    // The sentence is left without a full stop, as the length may follow; the rules for
    // "negative_prompt" begin with the stop. With a length of "30 s" it reads "develops or
    // resolves over the added 30 s. Under 50 words."
    m_text += u" Keep the user's intent. Describe what should follow so it carries on seamlessly: the same genre, instruments, "
              "tempo and key for music, or the same source and space for a sound, then how it develops or resolves"_s;
    if (m_length)
        m_text += u" over the added "_s + *m_length;
    // Asked for here without a look at input(). parseAudio reads just the fields in the model's
    // textList, so a reply's "negative_prompt" is dropped if the model doesn't take it.
    alsoWrite(u"negative_prompt"_s,
        u". Under 50 words. Also write \"negative_prompt\": a short comma-separated list of what should not appear; keep "
        "any the user gave."_s);
}

void AudioRules::clip()
{
    // Sets the base text, for music or for sound effects. The chain below adds at most one
    // paragraph, for a model with needs of its own; a model without one keeps the base text as it
    // is.
    if (is(m_known.clipMusic))
        m_text = u"You write prompts for an AI model that scores music to a video clip it watches. Keep the user's intent. Name "
                 "the genre, mood, instruments, tempo and how the music builds. Do not describe the picture. Under 40 words."_s;
    else
        m_text =
            u"You write prompts for an AI model that makes sound effects for a video clip it watches. Keep the user's intent. "
            "Name the sounds wanted: their sources, textures and the ambience around them. Do not describe the picture, and "
            "add no music. Under 30 words."_s;

    if (is(m_known.clipKling))
        alsoWrite(u"background_music_prompt"_s,
            u" Keep \"text\" under 200 characters. Also write \"background_music_prompt\": the music to play under the sound, "
            "in under 200 characters, naming its genre, mood and instruments. Keep any the user gave; leave it empty if the "
            "user wants no music or has not asked for any."_s);
    else if (is(m_known.clipFoley))
        alsoWrite(u"negative_prompt"_s,
            u" Name each sound with the action that makes it, in the order they happen, as Foley: footsteps on gravel, a door "
            "creaking open, cloth rustling. Also write \"negative_prompt\": a short comma-separated list of sounds to keep "
            "out, such as music or voices; keep any the user gave."_s);
    else if (is(m_known.clipMMAudio))
        alsoWrite(u"negative_prompt"_s,
            u" Write it as a short phrase of the main sounds, not a sentence: this model follows brief, concrete descriptions "
            "best. Also write \"negative_prompt\": a short comma-separated list of sounds to keep out; keep any the user "
            "gave."_s);
    else if (is(m_known.clipSoniloEffects))
        m_text +=
            u" It applies to every scene in the clip, so describe the kind of sound wanted overall rather than one moment."_s;
}

// The first of the three options that is there decides, even if it is "auto": that gives an empty
// name and no look at the next option. A value without an entry in languageNames() is used
// unchanged.
QString AudioRules::languageName() const
{
    for (const QString &option : {u"language_code"_s, u"language"_s, u"language_boost"_s}) {
        if (const auto found = m_options.constFind(option); found != m_options.cend())
            return *found == u"auto" ? QString() : AudioVoice::languageNames().value(*found, *found);
    }
    return {};
}

// Builds up in layers: what holds for any voice, the marks that this model follows, the language,
// and last the style if the model takes one. The later layers add to the first and don't replace
// it.
void AudioRules::voice()
{
    m_text = u"You prepare text for an AI voice, which reads \"text\" aloud exactly as you return it. Keep the user's words, "
             "meaning and language: do not add or remove sentences or change what is said. Change only what helps it be "
             "spoken well: punctuation that sets the pace and pauses, numbers, dates, units, symbols and abbreviations "
             "written out as they should be spoken, and paragraph breaks between ideas."_s;

    // Marks that one voice acts on may be read aloud by another, so each model gets its own
    // notation, and the last branch forbids marks for a model that isn't named here.
    if (is(m_known.elevenDialogue)) {
        m_text +=
            u" This is a scene for several voices: every line starts with a voice's name and a colon, such as \"Aria:\". Keep "
            "each name and colon where it is, one speaker's line per line. Add a few audio tags in square brackets where the "
            "meaning calls for them, such as [laughs], [whispers], [excited], at most one per sentence."_s;
    } else if (is(m_known.grokSpeech)) {
        m_text +=
            u" This voice follows cues such as [pause], [laugh] and <whisper>…</whisper>. Add a few where the meaning calls "
            "for them, at most one per sentence."_s;
    } else if (is(m_known.dia)) {
        m_text +=
            u" This is a dialogue between two speakers: keep every [S1] and [S2] mark where it is, and keep any (laughs) or "
            "(sighs) the user wrote. If the user gave no marks, start each speaker's line with [S1] or [S2]."_s;
    } else if (is(m_known.elevenV4)) {
        m_text +=
            u" This voice follows audio tags in square brackets, such as [warmly], [excited], [whispers], [sighs], [laughs], "
            "[pause]. Add a few where the meaning calls for them, at most one per sentence."_s;
    } else if (is(m_known.minimaxSpeech)) {
        // The sentence stays open for the emotion. With "happy" chosen it reads "The emotion is
        // chosen separately (happy), so do not describe it in the text."; without the option the
        // brackets are left out.
        m_text += u" Where a longer pause helps, put <#0.5#> between sentences, the number being seconds; add nothing else in "
                  "brackets. The emotion is chosen separately"_s;
        if (m_options.contains(u"voice_setting.emotion"_s))
            m_text += u" ("_s + m_options[u"voice_setting.emotion"_s] + u')';
        m_text += u", so do not describe it in the text."_s;
    } else if (is(m_known.inworldSpeech)) {
        m_text += u" If the text is in English, you may add a few of this voice's tags where the meaning calls for them, at most "
                  "one per sentence: [happy], [sad], [angry], [surprised], [whispering], [laughing], [sigh], [breathe]. In any "
                  "other language, add no tags."_s;
    } else {
        m_text += u" Add no bracketed tags or stage directions: this voice would read them aloud."_s;
    }

    // A language that the user chose goes before what is known of the model. "auto" gives an empty
    // name, so it ends in the branches below, just as a missing option does; a model with no
    // branch is told nothing more about language.
    if (const QString language = languageName(); !language.isEmpty())
        m_text += u" The voice speaks "_s + language
            + u": keep the text in that language and its own script, and write numbers, dates and units out as words of that "
              "language."_s;
    else if (is(m_known.kokoroHindi))
        m_text +=
            u" The voice speaks Hindi: keep the text in Devanagari, and write numbers, dates and units out as Hindi words."_s;
    else if (is(m_known.fishSpeech))
        m_text += u" Keep the text in the language it is written in, and write numbers, dates and units out as words of that "
                  "language."_s;

    if (input(u"style_instructions"_s))
        alsoWrite(u"style_instructions"_s,
            u" Also write \"style_instructions\": one sentence telling the voice how to speak the text: tone, pace, emotion, "
            "and an accent if the text calls for one. If the user wrote one, keep its intent and make it clearer."_s);
}

void AudioRules::music()
{
    const bool isLyria = is(m_known.lyria, m_known.lyriaPro);
    const bool isStable = is(m_known.stableMusic, m_known.stableMusic3);
    // Three steps make one sentence. With a length of "30 s" it reads "how the piece is structured
    // over its 30 s, and the production and mix."; with no length the middle is left out, or for
    // isLyria says that the model decides.
    m_text = u"You write prompts for AI music generation. Keep the user's genre, mood and intent. Add concrete musical detail: "
             "genre and era, instruments, tempo in BPM, key or mode, rhythm, how the piece is structured"_s;
    if (m_length)
        m_text += u" over its "_s + *m_length;
    else if (isLyria)
        m_text += u", leaving the length to the model"_s;
    m_text += u", and the production and mix. Under 80 words."_s;

    if (isLyria)
        m_text +=
            u" This model has no separate field for what to leave out: if the user wants something kept out, say so briefly "
            "in the prompt itself, such as \"no vocals\"."_s;
    if (isStable)
        m_text +=
            u" Write it as comma-separated descriptors rather than sentences: genre, sub-genre, instruments, mood, tempo in "
            "BPM, key, and production, as this model reads them best. Do not ask for a loop or a fade: it makes neither on "
            "request."_s;
    if (is(m_known.murekaSong) && m_options.contains(u"gender"_s))
        m_text += u" The song is sung by a %1 voice; describe the vocal style to suit it."_s.arg(m_options[u"gender"_s]);
    // Instrumental by the user's switch or by the model itself. The hint about a voice is in the
    // else branch, so a prompt can't be told to have no vocals and to name a singer at once.
    if (isOn(u"force_instrumental"_s) || isStable || is(m_known.murekaInstrumental))
        m_text += u" Instrumental only: no vocals."_s;
    else if (is(m_known.music))
        m_text += u" If vocals suit the piece, name the voice and how it sings."_s;

    if (const FalModel::TextInput *field = input(u"lyrics"_s))
        lyrics(field->required);
    if (input(u"negative_prompt"_s))
        alsoWrite(u"negative_prompt"_s,
            u" Also write \"negative_prompt\": a short comma-separated list of what the music should not have. Keep any the "
            "user gave; leave it empty if nothing is clearly unwanted."_s);
}

// `required` settles what happens when the user gave no lyrics: a model that needs them gets new
// ones, another gets an empty field. Lyrics that were given keep their words in both cases.
void AudioRules::lyrics(bool required)
{
    m_text += u" \"text\" is the style only; the words sung go in \"lyrics\". If the user gave lyrics, keep their words and "
              "order exactly, only putting section marks such as [Verse], [Chorus], [Bridge] and [Outro] on lines of their "
              "own. "_s;
    m_text += required ? u"If none were given, write short original lyrics that fit the style and length."_s
                       : u"If none were given, leave \"lyrics\" empty: the model writes its own."_s;
    // Added directly rather than by alsoWrite, because the rules were put into m_text in two
    // pieces above.
    m_keys.append(u"lyrics"_s);

    // The model's default counts if the user set no duration. If that gives no whole number
    // either, the limit on lines is left out.
    const FalModel::Setting *length = m_model.setting(u"duration"_s);
    const QString usual = length ? length->defaultValue.value_or(QString()) : QString();
    if (const std::optional<qint64> seconds = wholeNumber(m_options.value(u"duration"_s, usual))) {
        // Takes off six seconds and gives a line six seconds, in whole numbers: 60 seconds make 9
        // lines, 30 make 4, and 10 would make 0 but are raised to 2. The text ends in "and", which
        // one of the two endings below completes.
        m_text +=
            u" The song is %1 seconds long, which has room for about %2 sung lines: write no more than that, and"_s.arg(*seconds)
                .arg(std::max<qint64>((*seconds - 6) / 6, 2));
        m_text += *seconds < 60 ? u" describe no long instrumental introduction; the singing should start within a few seconds."_s
                                : u" keep any instrumental introduction short."_s;
    }
}

void AudioRules::effect()
{
    m_text = u"You write prompts for an AI sound-effect model. Keep the user's sound. Start with the most distinctive sound, "
             "the event (a dog barking, a door slamming), not the background, and say it is in the foreground, loud and "
             "close. Describe its source, action and material. Never give a number of times, a total length or timings: these "
             "models cannot count or keep time; say \"repeatedly\", \"once\" or \"a few times\" instead. Name at most one "
             "background sound, last, in a few words, as quieter. Do not add a fade, a build or other change over time unless "
             "the user asked for it. Add no music unless asked. Under 30 words."_s;
    if (input(u"negative_prompt"_s))
        alsoWrite(u"negative_prompt"_s,
            u" Also write \"negative_prompt\": a short comma-separated list of sounds to keep out. Keep any the user gave; "
            "leave it empty if nothing is clearly unwanted."_s);
    // One of the two is said in either case, so that a sound which won't loop isn't described as
    // if it did.
    m_text += isOn(u"loop"_s)
        ? u" It will play as a seamless loop, so describe a steady, continuous sound with no clear start or end."_s
        : u" Describe no loop: it is made once, not looped."_s;
    // This limit and the one below come after "Under 30 words" in the same text and are tighter:
    // 20 words here, 15 there.
    if (is(m_known.stableEffect))
        m_text += u" Write it as comma-separated descriptors rather than a sentence: source, action, material, space, distance."_s
            + u" Keep it under 20 words."_s;
    if (is(m_known.cassetteEffect, m_known.mmaudio))
        m_text +=
            u" Keep it short, under 15 words: this model follows a brief, concrete description best, and a long one turns to "
            "texture."_s;
}

void AudioRules::close()
{
    const QString scene = m_options.value(u"scene"_s).trimmed();
    // A scene of blanks counts as none, and just these two models are told of it; for others the
    // option has no effect here. The description is cut to 400 characters.
    if (!scene.isEmpty() && is(m_known.stableMusic3, m_known.music)) {
        m_text += u" The music will play under a video clip that shows: \""_s + firstCharacters(scene, 400)
            + u"\". Suit its mood, pace and setting, without describing the picture."_s;
    }
    if (m_model.promptLimit)
        m_text += u" Keep \"text\" under %1 characters."_s.arg(grouped(*m_model.promptLimit));
    // Keys "text" and "lyrics" become: with the keys "text", "lyrics". The quotation marks at both
    // ends stand in the sentence, those between come from join(). arg() works on this new sentence
    // alone, so a percent sign in a user's words that are already in m_text is left as it is.
    m_text += u" Reply with one JSON object and nothing else, with the keys \"%1\". No markdown."_s.arg(m_keys.join(u"\", \""_s));
}

QString audioRules(const FalModel &model, const Options &options)
{
    return AudioRules(model, options).text();
}
