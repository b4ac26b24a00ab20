#pragma once

#include "composer/composer_state.h"
#include "composer/pelora_intent.h"

// Reads what the user has typed without asking anybody.
namespace LocalIntentParser {

PeloraIntent parse(const QString &text, ComposerMode mode);

} // namespace LocalIntentParser
