#pragma once

#include "assistant/fal_assistant.h"
#include "model/critique.h"

inline const auto critiqueTitle = u"Analyze & Fix"_s;

// Asks the language model to look at a picture beside the prompt that made it, if one is known.
FalAssistant::Question critiqueQuestion(const QString &picture, const QString &prompt);

// Reads its answer, in which there may be more than was asked for. Throws PeloraError.
Critique parseCritique(const QString &text);
