#include "composer/intent_preview.h"

#include "composer/local_intent_parser.h"
#include "model/video_length.h"

IntentPreview::IntentPreview(const ComposerState &state)
    : m_state(state)
{
    m_pause.setSingleShot(true);
    m_pause.setInterval(180);
    connect(&m_pause, &QTimer::timeout, this, &IntentPreview::read);
    connect(&state, &ComposerState::textChanged, this, [this] { m_pause.start(); });
    connect(&state, &ComposerState::modeChanged, this, [this] { m_pause.start(); });
}

void IntentPreview::read()
{
    const QString &text = m_state.text();
    const bool isEmpty = text.trimmed().isEmpty();
    const PeloraIntent intent = isEmpty ? PeloraIntent() : LocalIntentParser::parse(text, m_state.mode());
    const std::optional<qint64> seconds = VideoLength::mentioned(text);
    if (isEmpty == m_isEmpty && intent == m_intent && seconds == m_mentionedSeconds)
        return;
    m_isEmpty = isEmpty;
    m_intent = intent;
    m_mentionedSeconds = seconds;
    Q_EMIT changed();
}
