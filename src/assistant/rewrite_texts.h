#pragma once

#include "model/references.h"

// What the language model is told when it writes a text anew.

// A direction for something that exists already. The description is the prompt that this was made from, if that is known.
struct PromptSource {
    enum Kind { animate, extend, edit };
    Kind kind = edit;
    std::optional<QString> description = {};

    QString rules() const;
};

// For the prompt of something new.
QString rulesForNew(bool video);

// How to treat the @names of a text, with what is known about each; empty when it has none.
QString referenceRules(const QString &text, const QList<ReferenceBinding> &references);
// The line of these that tells about one name.
QString referenceLine(const QString &name, const QList<ReferenceBinding> &references);
