#pragma once

#include "composer/composer_state.h"
#include "composer/pelora_intent.h"

// Reads what the user has typed without asking anybody: fixed phrases, of which the first that fits decides.
namespace LocalIntentParser {

PeloraIntent parse(const QString &text);

// A prompt is never read as a command, and a command never generates.
PeloraIntent parse(const QString &text, ComposerMode mode);

} // namespace LocalIntentParser
