#include "audio/voice_picker_view_model.h"

#include "model/fal_model.h"

#include <algorithm>

void VoicePickerViewModel::setChosen(const FalModel &model, const QString &voiceID)
{
    m_modelName = model.name;
    m_voices = AudioVoice::offered(model);
    m_voiceID = voiceID;
    update();
}

QList<ChipChoice> VoicePickerViewModel::tabs()
{
    return {{u"women"_s, u"Female"_s}, {u"men"_s, u"Male"_s}};
}

QString VoicePickerViewModel::tab() const
{
    return tabs()[m_men ? 1 : 0].value;
}

void VoicePickerViewModel::setTab(const QString &tab)
{
    m_men = tab == tabs()[1].value;
    update();
}

void VoicePickerViewModel::showChosen()
{
    const auto voice = std::ranges::find(m_voices, m_voiceID, &AudioVoice::id);
    m_men = voice != m_voices.end() && voice->group == AudioVoice::Group::men;
    update();
}

int VoicePickerViewModel::firstChosen() const
{
    const QList<VoiceChoice> &rows = m_rows.values();
    const auto chosen = std::ranges::find(rows, true, &VoiceChoice::marked);
    return chosen == rows.end() ? 0 : int(chosen - rows.begin());
}

void VoicePickerViewModel::update()
{
    QList<VoiceChoice> rows;
    for (const AudioVoice &voice : std::as_const(m_voices)) {
        if ((voice.group == AudioVoice::Group::men) == m_men)
            rows.append({voice.id, voice.name.value_or(voice.id), voice.about, voice.id == m_voiceID});
    }
    m_rows.set(rows);
    Q_EMIT changed();
}
