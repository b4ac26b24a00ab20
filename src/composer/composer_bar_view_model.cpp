/*
 * Passes the composer state's change signals on to the prompt bar and translates between
 * ComposerMode and the raw text that the bar shows and sends back.
 */
#include "composer/composer_bar_view_model.h"

ComposerBarViewModel::ComposerBarViewModel(ComposerState &state)
    : m_state(state)
{
    connect(&state, &ComposerState::modeChanged, this, &ComposerBarViewModel::modeChanged);
    connect(&state, &ComposerState::messageChanged, this, &ComposerBarViewModel::messageChanged);
    connect(&state, &ComposerState::repairsChanged, this, &ComposerBarViewModel::repairsChanged);
    connect(&state, &ComposerState::requestChanged, this, &ComposerBarViewModel::requestChanged);
}

QList<ChipChoice> ComposerBarViewModel::modes()
{
    QList<ChipChoice> choices;
    for (const ComposerMode mode : {ComposerMode::generation, ComposerMode::command})
        choices.append({rawText(mode), rawText(mode)});
    return choices;
}

void ComposerBarViewModel::setMode(const QString &mode)
{
    // Text that names no mode falls back to generation. The state drops a mode that it already
    // has, so no signal follows then.
    m_state.setMode(fromRawText<ComposerMode>(mode).value_or(ComposerMode::generation));
}
