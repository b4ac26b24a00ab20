/*
 * Reads the prompt and the mode into an intent and a mentioned video length once both have been
 * still for 180 milliseconds. changed() follows only if the outcome differs in something that
 * counts, which spares ComposerCosts from working out its figures again.
 */
#include "composer/intent_preview.h"

#include "composer/local_intent_parser.h"
#include "model/video_length.h"

IntentPreview::IntentPreview(const ComposerState &state)
    : m_state(state)
{
    m_pause.setSingleShot(true);
    m_pause.setInterval(180);
    connect(&m_pause, &QTimer::timeout, this, &IntentPreview::read);
    // Starting a running timer begins the wait anew, so continuous typing puts the reading off
    // until a pause.
    connect(&state, &ComposerState::textChanged, this, [this] { m_pause.start(); });
    connect(&state, &ComposerState::modeChanged, this, [this] { m_pause.start(); });
}

// Whether the prompt bar shows both in the same way. Otherwise each pause in a prompt would work out its price again.
static bool showTheSame(const PeloraIntent &a, const PeloraIntent &b)
{
    const auto *one = std::get_if<Intent::GenerateMedia>(&a);
    const auto *other = std::get_if<Intent::GenerateMedia>(&b);
    if (one && other)
        return std::tie(one->count, one->usesSelection, one->relationship)
            == std::tie(other->count, other->usesSelection, other->relationship);
    return a.index() == b.index() && label(a) == label(b);
}

void IntentPreview::read()
{
    const QString &text = m_state.text();
    const bool isEmpty = text.trimmed().isEmpty();
    const PeloraIntent intent = isEmpty ? PeloraIntent() : LocalIntentParser::parse(text, m_state.mode());
    const std::optional<qint64> seconds = VideoLength::mentioned(text);
    // On this return the earlier intent stays, so fields that showTheSame() ignores may still come
    // from an earlier text.
    if (isEmpty == m_isEmpty && showTheSame(intent, m_intent) && seconds == m_mentionedSeconds)
        return;
    m_isEmpty = isEmpty;
    m_intent = intent;
    m_mentionedSeconds = seconds;
    Q_EMIT changed();
}
