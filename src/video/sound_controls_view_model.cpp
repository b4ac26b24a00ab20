/*
 * Keeps what the user asks of a model that makes sound for a clip, and turns it into options.
 * Effects and music each remember their own model but share m_texts, which has the prompt in its
 * text and every other text or switch among its extras, by field. options() takes from there only
 * the fields that the current model has, so what was entered for another model is kept without
 * getting in the way. sound() hands the whole state to the improver, and take() puts its answer in
 * place of the texts.
 */
#include "video/sound_controls_view_model.h"

#include "model/built_in_models.h"
#include "model/sound_request.h"
#include "shell/shell.h"
#include "store/library_store.h"

#include <algorithm>

// Has to be the name that Kling's own list of texts uses: inputs() compares the two to keep the
// main text from showing up a second time below.
static const QString musicField = u"background_music_prompt"_s;

SoundControlsViewModel::SoundControlsViewModel(const Shell &shell, Payment &payment, Assistant &assistant, const QUuid &clipID)
    : m_shell(shell)
    , m_payment(payment)
    , m_assistant(assistant)
    , m_clipID(clipID)
    , m_effectsModel(builtIn().clipSound.id)
    , m_musicModel(builtIn().clipMusic.id)
{
}

void SoundControlsViewModel::setLength(double seconds)
{
    m_length = seconds;
    Q_EMIT changed();
}

void SoundControlsViewModel::setMusic(bool music)
{
    m_music = music;
    changeModel();
}

// All three signals are needed although m_texts stays the same. Another model has other switches
// and inputs, and moving to or from Kling's music changes which text the description stands for.
void SoundControlsViewModel::changeModel()
{
    Q_EMIT changed();
    Q_EMIT inputsChanged();
    Q_EMIT textsChanged();
}

const QList<FalModel> &SoundControlsViewModel::models() const
{
    return m_music ? builtIn().clipMusicModels : builtIn().clipEffectModels;
}

const FalModel &SoundControlsViewModel::model() const
{
    // The result is used without a check for the end of the list, so each of the two ids must name
    // a model in the list of its own kind.
    return *std::ranges::find(models(), m_music ? m_musicModel : m_effectsModel, &FalModel::id);
}

// Sets the model of the current kind only, so going back from music to effects finds the earlier
// effects model again.
void SoundControlsViewModel::setModel(const QString &id)
{
    (m_music ? m_musicModel : m_effectsModel) = id;
    changeModel();
}

// Kling makes effects with its music. So the music is described first, and the effects, which are its prompt, in a field below.
bool SoundControlsViewModel::isMusicOfKling() const
{
    // Kling chosen for effects doesn't count: there the prompt is the main text, as with other
    // models.
    return m_music && model().id == builtIn().clipKling.id;
}

QString SoundControlsViewModel::mainField() const
{
    return isMusicOfKling() ? musicField : QString(); // which is the prompt
}

QString SoundControlsViewModel::text(const QString &field) const
{
    // An empty field name stands for the prompt. A field that was never filled in reads as empty.
    return field.isEmpty() ? m_texts.text : m_texts.extras.value(field);
}

void SoundControlsViewModel::setText(const QString &field, const QString &text)
{
    // Keeps a text field that writes back what it was just given from setting off another round of
    // signals.
    if (text == this->text(field))
        return;
    (field.isEmpty() ? m_texts.text : m_texts.extras[field]) = text;
    Q_EMIT textsChanged();
}

QVariantMap SoundControlsViewModel::texts() const
{
    // The prompt goes under the empty key, to match text(). Switches come along as well, since
    // they stand among the extras.
    QVariantMap texts{{QString(), m_texts.text}};
    for (const auto &[field, text] : m_texts.extras.asKeyValueRange())
        texts.insert(field, text);
    return texts;
}

QList<SoundInput> SoundControlsViewModel::inputs() const
{
    QList<SoundInput> inputs;
    // The empty field name ties this input to the prompt, while the description edits the music
    // field, which the loop below leaves out.
    if (isMusicOfKling())
        inputs.append({{}, u"Effects"_s, u"Optional: sounds to go with it, such as “crowd cheering”"_s});
    for (const FalModel::TextInput &text : model().textList()) {
        if (text.field != mainField())
            inputs.append(SoundInput::of(text));
    }
    return inputs;
}

QString SoundControlsViewModel::value(const FalModel::Setting &toggle) const
{
    // Nobody who adds music to a clip expects it to be sung.
    const QString usual = toggle.field == u"force_instrumental" ? u"true"_s : toggle.defaultValue.value_or(u"false"_s);
    // What the user has set wins over the usual value. An untouched force_instrumental gives
    // “true” even if the model's default is “false”; once it is switched off, “false” stays, also
    // for another model with that field.
    return m_texts.extras.value(toggle.field, usual);
}

QList<SettingChip> SoundControlsViewModel::toggles()
{
    QList<SettingChip> toggles;
    for (const FalModel::Setting &setting : model().settingList()) {
        if (setting.kind != FalModel::Setting::Kind::toggle)
            continue;
        // The callback runs long after this loop, so it holds its own copy of the field name.
        toggles.append(SettingChip::of(setting, value(setting), [this, field = setting.field](const QString &value) {
            m_texts.extras.insert(field, value);
            Q_EMIT changed();
        }));
    }
    return toggles;
}

QMap<QString, QString> SoundControlsViewModel::options() const
{
    QMap<QString, QString> options;
    for (const FalModel::Setting &setting : model().settingList()) {
        // Switches go in even when nobody has touched them, so the usual values from value() are
        // among the options, too.
        if (setting.kind == FalModel::Setting::Kind::toggle)
            options.insert(setting.field, value(setting));
    }
    for (const FalModel::TextInput &input : model().textList()) {
        // Texts go in trimmed, and blank ones are left out altogether.
        if (const QString text = this->text(input.field).trimmed(); !text.isEmpty())
            options.insert(input.field, text);
    }
    return options;
}

QString SoundControlsViewModel::placeholder() const
{
    return m_music ? u"Optional: describe the music, such as “tense strings, building”"_s
                   : u"Optional: describe the sound you want, such as “rain and distant thunder”"_s;
}

QString SoundControlsViewModel::about() const
{
    const BuiltInModels &known = builtIn();
    static const QHash<QString, QString> texts{
        {known.clipSound.id,
            u"Mirelo: effects that follow the action, keeping any speech. Two takes are made to choose from; the first is "
            "laid under the clip."_s},
        {known.clipKling.id,
            u"Kling: effects and, if you describe it, music, made together for one price, for a clip of 3 to 20 seconds."_s},
        {known.stableMusic3.id,
            u"Stable Audio 3: an instrumental made exactly the clip's length. It does not see the clip: describe the mood, or "
            "use Improve, which reads what the clip shows."_s},
        {known.music.id,
            u"ElevenLabs Music: the richest sound, instrumental unless you turn that off. It does not see the clip and makes "
            "10 seconds at least, cut to the clip. Charged by the started minute."_s},
        {known.clipFoley.id,
            u"Hunyuan Video Foley: a sound for each movement on screen, made for the whole clip, up to a minute."_s},
        {known.clipSoniloEffects.id,
            u"Sonilo: effects timed to each scene of the clip, keeping its speech if you like, up to a minute."_s},
        {known.clipMMAudio.id, u"MMAudio: quick and low-cost, for trying ideas."_s},
        {known.clipMusic.id, u"A score timed to the clip’s cuts and motion."_s},
    };
    // Has to come before the lookup, because Kling's entry in the table is worded for effects with
    // optional music.
    if (isMusicOfKling()) {
        return u"Kling: music made together with effects for the clip, for one price, for a clip of 3 to 20 seconds. It "
               "always adds some effects."_s;
    }
    const QString &id = model().id;
    const qint64 seconds = soundSeconds(m_length, model());
    // The texts of these three name no limit of their own. If soundSeconds() gives 10 for a clip
    // of 14.5 seconds, the sentence is added; if it gives 9 for a clip of 8.2, it is not.
    const bool tellsMost = id == known.clipSound.id || id == known.clipMMAudio.id || id == known.clipMusic.id;
    return texts.value(id)
        + (tellsMost && m_length > double(seconds) ? u" It makes up to %1 seconds."_s.arg(seconds) : QString());
}

QString SoundControlsViewModel::warning() const
{
    // A length of 0 means that it isn't known yet, so nothing is said about it.
    const std::optional<qint64> seconds = m_length > 0 ? unsuitableLength(m_length, model()) : std::nullopt;
    if (!seconds)
        return {};
    const WholeRange taken = model().clipRange();
    return u"%1 makes sound for a clip of %2 to %3 seconds; this one is %4. Choose another model, or trim the clip."_s
        .arg(model().name)
        .arg(taken.lower)
        .arg(taken.upper)
        .arg(*seconds);
}

ImproveAudioViewModel::Sound SoundControlsViewModel::sound() const
{
    QMap<QString, QString> options = this->options();
    // options() leaves the length out, so it is added here for the improver.
    options.insert(lengthOptions(m_length, model()));
    const Tables &tables = m_shell.store.tables();
    // A clip without a generation, or with a blank prompt, simply gets no scene.
    const Generation *made = tables.generationIndex.first(m_clipID);
    // Some models don't see the clip. What it was made from tells what it shows.
    if (const QString scene = made ? made->prompt.trimmed() : QString(); !scene.isEmpty())
        options.insert(u"scene"_s, scene);
    const Asset *clip = tables.assets.record(m_clipID);
    // The clip may have left the library; the texts can still be improved, without a project.
    return {m_texts, model(), options, clip ? clip->projectID : std::nullopt};
}

void SoundControlsViewModel::take(const AudioPromptImprovement &texts)
{
    // Replaces the switches along with the texts, as both are in there. That is why changed() is
    // needed beside textsChanged(); the inputs depend on the model alone and stay.
    m_texts = texts;
    Q_EMIT changed();
    Q_EMIT textsChanged();
}
