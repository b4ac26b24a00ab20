#include "composer/composer_bar_view_model.h"

ComposerBarViewModel::ComposerBarViewModel(ComposerState &state)
    : m_state(state)
{
    connect(&state, &ComposerState::modeChanged, this, &ComposerBarViewModel::modeChanged);
    connect(&state, &ComposerState::messageChanged, this, &ComposerBarViewModel::messageChanged);
    connect(&state, &ComposerState::requestChanged, this, &ComposerBarViewModel::requestChanged);
}

void ComposerBarViewModel::setGenerating(bool generating)
{
    m_state.setMode(generating ? ComposerMode::generation : ComposerMode::command);
}
