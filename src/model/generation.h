#pragma once

#include "base/date.h"
#include "base/fields.h"
#include "model/imported_provenance.h"
#include "model/stored.h"

#include <QByteArray>
#include <QString>
#include <QUuid>

#include <optional>

struct FalModel;
struct GenerationCost;
struct GenerationJob;
struct GenerationRequest;

// How one asset was made.
struct Generation {
    QUuid id;
    QUuid assetID;
    QUuid jobID; // names no job where the asset was imported or copied
    QString provider;
    QString model;
    QString prompt;
    std::optional<QString> negativePrompt;
    Stored<QString> parametersJSON;               // an object; features add keys of their own
    Stored<std::optional<QByteArray>> recipeData; // the GenerationRequest from which it can be made again
    std::optional<QUuid> copiedFromAssetID;
    std::optional<qint64> seed;
    std::optional<double> estimatedCost; // in US dollars
    Date createdAt;
    std::optional<double> generationDuration; // in seconds
    QString status;                           // JobStatus::completed, unless isImported()
    std::optional<QString> providerRequestID;

    // The library derives these fields from parametersJSON.
    bool markedAsCopy = false;
    bool hasListedSize = false;    // it names a size and quality that OpenAIImagePricing lists
    std::optional<double> credits; // the credits that its cost record names

    Generation() = default;
    // Makes the record of a job's output. `model` is null when the provider doesn't offer it any more.
    Generation(const QUuid &assetID, const GenerationJob &job, const GenerationRequest &request, const FalModel *model,
        double elapsed, std::optional<qint64> seed);
    Generation(const QUuid &assetID, const ImportedProvenance &imported, Date date);

    bool isImported() const; // it tells what a file from elsewhere says of itself, and no job of this library
    // A pasted copy is no output of its job, and cost nothing.
    bool isCopy() const { return copiedFromAssetID || markedAsCopy; }

    // Writes the cost record into a generation that isn't in the library yet. GenerationDetails reads it back.
    void recordCost(const GenerationCost &cost);
    QString costBrief(bool ownKeyAllowed) const;   // "3 credits"
    QString costDisplay(bool ownKeyAllowed) const; // "3 credits ($0.03)"
    QString paidWith(bool ownKeyAllowed) const;
};
template<>
inline constexpr auto describe<Generation> = table("Generation", field("id", &Generation::id),
    field("assetID", &Generation::assetID), field("jobID", &Generation::jobID), field("provider", &Generation::provider),
    field("model", &Generation::model), field("prompt", &Generation::prompt),
    field("negativePrompt", &Generation::negativePrompt), field("parametersJSON", &Generation::parametersJSON),
    field("recipeData", &Generation::recipeData), field("copiedFromAssetID", &Generation::copiedFromAssetID),
    field("seed", &Generation::seed), field("estimatedCost", &Generation::estimatedCost),
    field("createdAt", &Generation::createdAt), field("generationDuration", &Generation::generationDuration),
    field("status", &Generation::status), field("providerRequestID", &Generation::providerRequestID));
