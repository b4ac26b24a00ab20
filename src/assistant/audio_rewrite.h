#pragma once

#include "model/fal_model.h"

// The texts of a sound: the prompt, and by their fields the other texts that its model takes.
struct AudioPromptImprovement {
    QString text;
    QMap<QString, QString> extras;
    bool operator==(const AudioPromptImprovement &) const = default;
};

// What the language model gets and gives when it writes these texts anew. `audioRules` tells it how.
QString audioQuestion(const AudioPromptImprovement &texts, const FalModel &model);
// Has only the extras that the reply names. Throws PeloraError for a reply that gives no text.
AudioPromptImprovement parseAudio(const QString &reply, const FalModel &model);

// Whether a text that a voice will speak still says the same, as far as its length tells.
bool keepsWords(const QString &before, const QString &after);
// The lines of lyrics that are sung: neither blank, nor a mark such as [Chorus].
qsizetype sungLines(const QString &lyrics);
