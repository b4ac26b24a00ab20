#pragma once

#include <QString>

#include <optional>

struct FalModel;
struct GenerationRequest;

// What a request orders of the things that models are billed by. `model` may be null when it is unknown.

// The value that a setting is sent with, chosen or usual.
QString orderedValue(const QString &field, const GenerationRequest &request, const FalModel *model);
// Rounded up to the steps in which the model is billed, such as the started minute; none when the request doesn't tell.
std::optional<double> orderedSeconds(const GenerationRequest &request, const FalModel *model);
double orderedCharacters(const GenerationRequest &request, const FalModel *model);
double orderedBytes(const GenerationRequest &request, const FalModel *model); // of the prompt
// How many versions of a sound the model makes for the user to choose from.
double orderedSamples(const FalModel &model);
