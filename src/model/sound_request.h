#pragma once

#include "model/fal_model.h"
#include "model/request.h"

// What the paid tools for sounds are asked for, and the models that make a sound for a clip. Lengths are in seconds, as exact as
// they are known.

GenerationRequest soundToolRequest(
    const FalModel &tool, const QUuid &soundID, const QString &prompt, const QMap<QString, QString> &options);
// The sound will be laid under the clip. Throws PeloraError when the model doesn't take a clip of that length.
GenerationRequest soundRequest(const QUuid &clipID, const FalModel &model, const QString &description, double clipLength,
    const QMap<QString, QString> &options);

// The whole seconds of sound that a model is asked for, and the option that tells it so.
qint64 soundSeconds(double length, const FalModel &model);
QMap<QString, QString> lengthOptions(double length, const FalModel &model);
// The length that a message names when the model doesn't take a clip because of it; none when it does.
std::optional<qint64> unsuitableLength(double clipLength, const FalModel &model);

// Tells that the model takes no text that long; none when it does.
std::optional<QString> promptTooLong(const QString &prompt, const FalModel &model);

// By how many seconds an extension makes a sound longer, and at which end.
struct ExtensionStep {
    double seconds = 0;
    bool atStart = false;
    bool operator==(const ExtensionStep &) const = default;
};
// What a request asks for; none if that is nothing.
std::optional<ExtensionStep> extensionStep(const GenerationRequest &request);
// The setting for the seconds at one end; null when the model adds none there.
const FalModel::Setting *extensionSetting(const FalModel &model, bool atStart);
