#pragma once

#include <QJsonObject>
#include <QString>

// For the demo: what the language model says to a question. Reviews find something to mend in pictures whose prompt is known;
// a film gets as many shots as are asked for; anything else is taken for a prompt that is to be written anew.
QString languageModelAnswer(const QJsonObject &input);
