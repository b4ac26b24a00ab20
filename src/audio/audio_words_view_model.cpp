#include "audio/audio_words_view_model.h"

#include "assistant/audio_rewrite.h"
#include "base/text.h"
#include "model/built_in_models.h"

AudioExtraViewModel::AudioExtraViewModel(AudioDraft &draft, const FalModel &model, const FalModel::TextInput &input)
    : m_draft(draft)
    , m_model(model)
    , m_input(input)
{
    connect(&draft, &AudioDraft::changed, this, &AudioExtraViewModel::changed);
    connect(&draft, &AudioDraft::textReplaced, this, &AudioExtraViewModel::replaced);
}

void AudioExtraViewModel::setText(const QString &text)
{
    if (isShown())
        m_draft.updateLiveValue(m_input.field, text);
}

QString AudioExtraViewModel::note() const
{
    const qint64 seconds = isLyrics() ? wholeNumber(m_draft.value(m_model, u"duration"_s)).value_or(0) : 0;
    if (seconds < 1)
        return {};
    const qsizetype lines = sungLines(text());
    const qint64 fitting = seconds <= 17 ? 2 : (seconds - 6) / 6;
    if (lines <= fitting)
        return {};
    return u"%1 lines; about %2 fit in %3 s. Choose a longer length or shorten them."_s.arg(lines).arg(fitting).arg(seconds);
}

AudioWordsViewModel::AudioWordsViewModel(AudioDraft &draft)
    : m_draft(draft)
{
    for (const AudioKind kind : {AudioKind::voice, AudioKind::music, AudioKind::effect}) {
        for (const FalModel &model : models(kind)) {
            for (const FalModel::TextInput &input : model.textList())
                m_extras.push_back(std::make_unique<AudioExtraViewModel>(draft, model, input));
        }
    }
    connect(&draft, &AudioDraft::changed, this, &AudioWordsViewModel::changed);
    connect(&draft, &AudioDraft::textReplaced, this, &AudioWordsViewModel::replaced);
}

QString AudioWordsViewModel::placeholder() const
{
    if (m_draft.model().dialogue == true)
        return u"A line per speaker, each starting with a voice. For example:\nAria: Did you hear that?\nRoger: [whispers] Hear what?"_s;
    if (m_draft.model().id == builtIn().dia.id)
        return u"Mark each speaker. For example: [S1] Did you hear that? [S2] Hear what? (laughs)"_s;
    switch (m_draft.kind()) {
    case AudioKind::voice:
        return u"Type what the voice should say, word for word."_s;
    case AudioKind::music:
        return u"Describe the music: mood, instruments, tempo. For example: warm acoustic guitar and soft piano, slow, hopeful."_s;
    case AudioKind::effect:
        return u"Describe the sound. For example: heavy rain on a tin roof, distant thunder."_s;
    }
    return {};
}

bool AudioWordsViewModel::showsExample() const
{
    return m_draft.liveText().isEmpty() && (m_draft.model().dialogue == true || m_draft.model().id == builtIn().dia.id);
}

QString AudioWordsViewModel::count() const
{
    const std::optional<qint64> limit = m_draft.model().promptLimit;
    return limit ? grouped(characterCount(m_draft.liveText())) + u" / "_s + grouped(*limit) : QString();
}

QVariantList AudioWordsViewModel::extras() const
{
    QVariantList extras;
    for (const std::unique_ptr<AudioExtraViewModel> &extra : m_extras)
        extras.append(QVariant::fromValue(extra.get()));
    return extras;
}
