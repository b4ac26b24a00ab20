#pragma once

#include "ui/choice.h"

// The shapes that the pictures of a film can have, each known by its ratio.
QString shapeTitle(const QString &ratio); // "Widescreen · 16:9"
QList<Choice> shapeChoices(const QString &chosen, const std::function<void(const QString &ratio)> &choose);
