#pragma once

#include "model/fal_model.h"

#include <QtQml/qqmlregistration.h>

// The field for a text that a model takes beside the first one.
struct SoundInput {
    Q_GADGET
    QML_VALUE_TYPE(soundInput)
    Q_PROPERTY(QString field MEMBER field)
    Q_PROPERTY(QString label MEMBER label)
    Q_PROPERTY(QString placeholder MEMBER placeholder)

public:
    QString field;
    QString label;
    QString placeholder;

    static SoundInput of(const FalModel::TextInput &text) { return {text.field, text.label, text.placeholder}; }
};
