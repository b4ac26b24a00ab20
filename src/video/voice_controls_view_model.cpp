/*
 * Puts one audio draft, with its model and texts, before the view that edits it. The draft holds
 * all the input except the clip's length, and its signals are passed on as changes of the
 * properties. The length serves only to judge whether the words fit.
 */
#include "video/voice_controls_view_model.h"

#include "base/text.h"
#include "model/built_in_models.h"
#include "model/sound_request.h"

#include <algorithm>
#include <cmath>

VoiceControlsViewModel::VoiceControlsViewModel(Payment &payment)
    : m_payment(payment)
{
    m_draft.setModel(builtIn().geminiSpeech);
    connect(&m_draft, &AudioDraft::changed, this, &VoiceControlsViewModel::changed);
    // Another model may have other text fields, so both the list of inputs and their values are
    // read anew.
    connect(&m_draft, &AudioDraft::modelChanged, this, &VoiceControlsViewModel::inputsChanged);
    connect(&m_draft, &AudioDraft::modelChanged, this, &VoiceControlsViewModel::textsChanged);
    connect(&m_draft, &AudioDraft::textReplaced, this, &VoiceControlsViewModel::textsChanged);
}

void VoiceControlsViewModel::setLength(double seconds)
{
    m_length = seconds;
    Q_EMIT changed();
}

void VoiceControlsViewModel::setModel(const QString &id)
{
    // An id that is not among the voice models leaves the draft as it is.
    const QList<FalModel> offered = models(AudioKind::voice);
    if (const auto model = std::ranges::find(offered, id, &FalModel::id); model != offered.end())
        m_draft.setModel(*model);
}

bool VoiceControlsViewModel::isReady() const
{
    return m_draft.hasText() && !m_draft.missing() && !promptTooLong(words(), model());
}

QString VoiceControlsViewModel::warning() const
{
    // A prompt over the model's limit comes first, as it also keeps isReady false. The warning
    // about the clip's length doesn't.
    if (const std::optional<QString> tooLong = promptTooLong(words(), model()))
        return *tooLong;
    constexpr double charactersPerSecond = 15;
    const double speech = double(characterCount(words().trimmed())) / charactersPerSecond;
    // The estimate may exceed the clip by a tenth. 150 characters make 10 s: a clip of 10 s allows
    // 11 and passes, one of 9 s allows 9.9 and warns. An unknown length, 0, never warns.
    if (m_length <= 0 || m_length * 1.1 >= speech)
        return {};
    return u"This line may run longer than the clip (about %1 s of speech for %2 s). The clip ends it, so the last words "
           "would be cut."_s.arg(std::llround(speech))
               .arg(std::llround(m_length));
}

QList<SoundInput> VoiceControlsViewModel::inputs() const
{
    QList<SoundInput> inputs;
    for (const FalModel::TextInput &text : model().textList())
        inputs.append(SoundInput::of(text));
    return inputs;
}

QVariantMap VoiceControlsViewModel::texts() const
{
    QVariantMap texts;
    for (const FalModel::TextInput &text : model().textList())
        texts.insert(text.field, m_draft.value(text.field));
    return texts;
}
