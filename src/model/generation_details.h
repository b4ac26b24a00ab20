#pragma once

#include "model/generation_cost.h"
#include "model/request.h"

// How different a variation may be.
enum class Variance { subtle, noticeable, bold };
template<>
inline constexpr auto rawValues<Variance> = std::to_array<const char *>({"subtle", "noticeable", "bold"});

QString label(Variance variance); // "Bold"
QString hint(Variance variance);
// Opens the prompt of a variation. Older generations are known by it, so it must not change.
QString instruction(Variance variance);

// The cost record in a generation's parameters, if there is one.
std::optional<GenerationCost> costRecord(const QString &parametersJSON);

// What a generation's parameters tell of how it was made, read once. What is missing or unreadable is left out, or taken from the
// prompt.
struct GenerationDetails {
    GenerationDetails(const QString &parametersJSON, const QString &prompt);

    QList<ReferenceBinding> referenceDetails;
    std::optional<QString> submittedPrompt;
    QList<PromptImprovement> improvements;
    std::optional<QString> shot; // the label of its camera angle
    std::optional<Variance> variance;
    std::optional<QString> cameraPosition;
    std::optional<GenerationCost> costRecord;
};
