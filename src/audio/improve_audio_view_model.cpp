#include "audio/improve_audio_view_model.h"

#include "base/error.h"
#include "billing/payment.h"
#include "model/audio_kind.h"

ImproveAudioViewModel::ImproveAudioViewModel(Payment &payment, Assistant &assistant, Read read, Write write)
    : m_assistant(assistant)
    , m_read(std::move(read))
    , m_write(std::move(write))
{
    const auto findPrice = [this] {
        m_price = m_assistant.falAssistant().priceText(1);
        Q_EMIT changed();
    };
    connect(&payment.billing(), &BillingState::changed, this, findPrice);
    findPrice();
    connect(this, &ViewModel::busyChanged, this, &ImproveAudioViewModel::changed);
    connect(&assistant.falAssistant(), &FalAssistant::progressChanged, this, &ImproveAudioViewModel::changed);
}

void ImproveAudioViewModel::improve()
{
    if (busy())
        return;
    const Sound asked = m_read();
    run(m_assistant.rewriteAudio(asked.texts, asked.model, asked.options, asked.projectID),
        [this, asked](const Assistant::AudioRewrite &rewrite) { accept(asked, rewrite); });
}

void ImproveAudioViewModel::accept(const Sound &asked, const Assistant::AudioRewrite &rewrite)
{
    const Sound now = m_read();
    if (now.texts != asked.texts || now.model.id != asked.model.id)
        return; // what was changed meanwhile counts
    if (audioKindOf(asked.model.id) == AudioKind::voice && !keepsWords(asked.texts.text, rewrite.texts.text))
        throw PeloraError(u"The rewrite changed what is said, so your text was kept as it was. Try again."_s);
    m_write(rewrite.texts);
    m_before = asked.texts;
    Q_EMIT changed();
    Q_EMIT improved(rewrite.cost);
}

void ImproveAudioViewModel::undo()
{
    if (const auto before = std::exchange(m_before, std::nullopt)) {
        m_write(*before);
        Q_EMIT changed();
    }
}

void ImproveAudioViewModel::forget()
{
    if (std::exchange(m_before, std::nullopt))
        Q_EMIT changed();
}
