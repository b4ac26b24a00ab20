/*
 * Turns the audio draft into what the controls show: the voice, a chip for each other setting, and
 * what is chosen in the pickers. A choice goes to the draft and not into the fields here. The
 * draft's changed signal then leads to update(), which builds everything anew from the draft.
 */
#include "audio/audio_controls_view_model.h"

#include "base/text.h"
#include "model/audio_length.h"

#include <algorithm>

using Setting = FalModel::Setting;

AudioControlsViewModel::AudioControlsViewModel(Payment &payment, AudioDraft &draft)
    : m_draft(draft)
    , m_models(payment)
{
    connect(&draft, &AudioDraft::changed, this, &AudioControlsViewModel::update);
    connect(&m_models, &AudioModelPickerViewModel::chosen, &draft, &AudioDraft::setModel);
    // The field is looked up when a voice is chosen, because the draft may have another model by
    // then. For a model without a voice field, the choice does nothing.
    connect(&m_voices, &VoicePickerViewModel::chosen, &draft, [this](const QString &id) {
        if (const auto field = AudioVoice::field(m_draft.model()))
            m_draft.set(*field, id);
    });
    // What the draft held before the connection was made is read here.
    update();
}

QList<ChipChoice> AudioControlsViewModel::kinds()
{
    return {{.value = rawText(AudioKind::voice), .label = u"Voice"_s, .symbol = u"person.wave.2"_s},
        {.value = rawText(AudioKind::music), .label = u"Music"_s, .symbol = u"music.note"_s},
        {.value = rawText(AudioKind::effect), .label = u"Sound Effect"_s, .symbol = u"sparkles"_s}};
}

void AudioControlsViewModel::setKind(const QString &kind)
{
    // A text that names no kind leaves the present one.
    m_draft.setKind(fromRawText<AudioKind>(kind).value_or(m_draft.kind()));
}

QString AudioControlsViewModel::voiceTip() const
{
    return u"Voice: "_s + voice() + (m_voice.about.isEmpty() ? QString() : u" · "_s + m_voice.about);
}

static QString choiceLabel(const Setting &setting, const QString &value)
{
    if (setting.kind == Setting::Kind::number)
        return audioLength(setting.field, value);
    if (value.isEmpty())
        return u"Default"_s;
    // A value that is no known language gets a capital letter instead.
    return AudioVoice::languageNames().value(value, capitalized(value));
}

static SettingChip chipFor(const Setting &setting, const QString &value, const SettingChip::Set &set)
{
    SettingChip chip = SettingChip::of(setting, value, set, choiceLabel);
    switch (setting.kind) {
    // Returns early, so a toggle keeps the title and choices that SettingChip::of() gave it.
    case Setting::Kind::toggle:
        chip.symbol = value == u"true" ? u"checkmark.square"_s : u"square"_s;
        chip.shortText = setting.label;
        return chip;
    case Setting::Kind::number:
        chip.symbol = u"timer"_s;
        chip.tip = u"How long the sound will be. A longer sound costs more."_s;
        break;
    case Setting::Kind::choice:
        // The symbol hangs on the label, so a renamed label falls back to the microphone.
        chip.symbol = setting.label == u"Language" ? u"globe"_s
            : setting.label == u"Emotion"          ? u"theatermasks"_s
                                                   : u"music.mic"_s;
        chip.tip = setting.label + u": "_s + choiceLabel(setting, value);
    }
    chip.title = setting.label;
    chip.text = setting.label + u" · "_s + chip.shortText;
    chip.spoken = setting.label + u", "_s + chip.shortText;
    // The choices are built again, so that the entry for no value can stand first.
    chip.choices.clear();
    // Without a default value, the setting can be left open. Two values then give three entries,
    // the first with an empty value and the label "Default".
    if (setting.kind == Setting::Kind::choice && !setting.defaultValue)
        chip.choices.append({QString(), choiceLabel(setting, {})});
    for (const QString &each : setting.values)
        chip.choices.append({each, choiceLabel(setting, each)});
    return chip;
}

void AudioControlsViewModel::update()
{
    const FalModel &model = m_draft.model();
    const QString voiceField = AudioVoice::field(model).value_or(QString());
    const QString voiceID = m_draft.value(voiceField);
    const QList<AudioVoice> offered = AudioVoice::offered(model);
    const auto voice = std::ranges::find(offered, voiceID, &AudioVoice::id);
    // There are three cases: a model that offers no voices gets an empty one, an ID that isn't
    // offered is kept as a voice with nothing but that ID, and any other gets its full entry.
    m_voice = offered.isEmpty() ? AudioVoice() : voice == offered.end() ? AudioVoice{.id = voiceID} : *voice;

    m_settings.clear();
    for (const Setting &setting : model.settingList()) {
        // The voice has a picker of its own, so it gets no chip.
        if (setting.field != voiceField) {
            // The field is copied into the function, because the chip is used after this loop has
            // ended.
            m_settings.append(chipFor(setting, m_draft.value(setting.field),
                [this, field = setting.field](const QString &value) { m_draft.set(field, value); }));
        }
    }
    // The pickers are brought up to date before changed() is sent, so whoever reacts to it finds
    // them in step with the chips.
    m_models.setChosen(m_draft.kind(), model.id);
    m_voices.setChosen(model, voiceID);
    Q_EMIT changed();
}
