#pragma once

#include "model/fal_model.h"

// What the language model is told when it writes the texts of a sound anew: for each model what that understands best.
//
// `options` holds the values of the model's settings, and what else is known: as "source" the description that the sound was made
// from which is worked on, as "scene" what the clip shows under which the sound will play.
QString audioRules(const FalModel &model, const QMap<QString, QString> &options);
