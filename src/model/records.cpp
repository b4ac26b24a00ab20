/*
 * Builds the stored records of the library and reads back what they hold. Each constructor gives
 * its record a fresh ID, so making one twice yields two records. Media types, source types and
 * remote states are read from text, and a text that names none of them gets a fallback instead of
 * an error. A finished job's request becomes a Generation, which gets its cost afterwards through
 * recordCost().
 */
#include "base/json.h"
#include "model/asset.h"
#include "model/collections.h"
#include "model/generation.h"
#include "model/generation_cost.h"
#include "model/generation_job.h"
#include "model/links.h"
#include "model/project.h"
#include "model/request.h"
#include "model/spend.h"

// Stands in the same field as the job states, so it must differ from the text of each of them, or
// isImported() would take generated rows for imported ones.
static constexpr QLatin1String importedStatus("imported");

// Members are set in the order in which the struct declares them, so createdAt must stay declared
// before updatedAt, which copies it. One reading of the clock makes both dates equal.
Project::Project(const QString &name, const QString &rootFolder)
    : id(QUuid::createUuid())
    , name(name)
    , createdAt(Date::now())
    , updatedAt(createdAt)
    , rootFolder(rootFolder)
{
}

Asset::Asset(std::optional<QUuid> projectID, MediaType type, const QString &path, const QString &originalFilename,
    const MediaMetadata &metadata)
    : id(QUuid::createUuid())
    , projectID(projectID)
    , mediaType(rawText(type))
    , localFilePath(path)
    , originalFilename(originalFilename)
    , createdAt(Date::now())
    , width(metadata.width)
    , height(metadata.height)
    , duration(metadata.duration)
    , fileSize(metadata.fileSize)
    , mimeType(metadata.mimeType)
{
}

// An unknown text counts as an image, so callers needn't handle a failure.
MediaType Asset::typeOf(const QString &mediaType)
{
    return fromRawText<MediaType>(mediaType).value_or(MediaType::image);
}

// An unknown text is treated like an empty one: a row with an import date counts as imported, any
// other as generated.
AssetSourceType Asset::sourceType() const
{
    // Rows from before the field existed hold an empty text.
    return fromRawText<AssetSourceType>(sourceTypeRaw)
        .value_or(importedAt ? AssetSourceType::imported : AssetSourceType::generated);
}

// The part after the last slash: "a/b.png" gives "b.png", and a path without a slash is returned
// whole.
QString Asset::filename() const
{
    return localFilePath.section(QLatin1Char('/'), -1);
}

// The recipe is the request without what belongs to a single run, while parametersJSON describes
// the run for reading. The seed is passed separately from the one in the request.
Generation::Generation(const QUuid &assetID, const GenerationJob &job, const GenerationRequest &request, const FalModel *offered,
    double elapsed, std::optional<qint64> seed)
    : id(QUuid::createUuid())
    , assetID(assetID)
    , jobID(job.id)
    , provider(rawText(request.provider))
    , model(request.model)
    , prompt(request.prompt)
    , parametersJSON(request.parametersJSON(offered))
    , recipeData(std::optional(encodeJson(request.recipe())))
    , seed(seed)
    , createdAt(Date::now())
    , generationDuration(elapsed)
    , status(JobStatus::completed)
    , providerRequestID(job.providerRequestID)
{
}

// No job made this picture, so the job ID is a new one that belongs to nothing. Without a known
// model, the tool's name stands in for it.
Generation::Generation(const QUuid &assetID, const ImportedProvenance &imported, Date date)
    : id(QUuid::createUuid())
    , assetID(assetID)
    , jobID(QUuid::createUuid())
    , provider(imported.tool)
    , model(imported.model.value_or(imported.tool))
    , prompt(imported.prompt)
    , negativePrompt(imported.negativePrompt)
    , parametersJSON(imported.parametersJSON())
    , seed(imported.seed)
    , createdAt(date)
    , status(importedStatus)
{
}

bool Generation::isImported() const
{
    return status == importedStatus;
}

// Call it while the parameters are still unsaved text, since that text is parsed and written again
// with a "cost" member. The three fields change only after everything that can throw a JsonError,
// so a failure leaves the record as it was.
void Generation::recordCost(const GenerationCost &cost)
{
    Q_ASSERT(parametersJSON.unsaved());
    try {
        auto parameters = decodeJson<QJsonObject>(parametersJSON.unsaved()->toUtf8());
        parameters.insert(u"cost", toJson(cost));
        parametersJSON = QString::fromUtf8(jsonText(parameters, JsonStyle::Pretty));
        estimatedCost = cost.perImageUSD;
        credits = cost.credits;
    } catch (const JsonError &) {
        // No object, or an amount that is no number.
    }
}

// With both amounts known, only the credits are shown; otherwise it says the same as
// costDisplay().
QString Generation::costBrief(bool ownKeyAllowed) const
{
    return estimatedCost && credits ? Spend::credits(*credits) : costDisplay(ownKeyAllowed);
}

QString Generation::costDisplay(bool ownKeyAllowed) const
{
    return Spend::cost(estimatedCost, credits, ownKeyAllowed);
}

QString Generation::paidWith(bool ownKeyAllowed) const
{
    return ownKeyAllowed ? Spend::payer(provider) : rawText(ProviderID::credits);
}

// Both IDs have the same type, so a call that swaps them compiles and turns the relationship
// round.
AssetRelationship::AssetRelationship(const QUuid &parent, const QUuid &child, RelationshipType type)
    : id(QUuid::createUuid())
    , parentAssetID(parent)
    , childAssetID(child)
    , relationshipType(rawText(type))
{
}

ReferenceAsset::ReferenceAsset(const QUuid &generationID, const QUuid &assetID, qint64 position)
    : id(QUuid::createUuid())
    , generationID(generationID)
    , assetID(assetID)
    , position(position)
{
}

// The whole request is kept as JSON with the job. The state is written as unsent from the start,
// because remoteState() takes a missing state for a job that may have been sent.
GenerationJob::GenerationJob(std::optional<QUuid> projectID, const GenerationRequest &request)
    : id(QUuid::createUuid())
    , projectID(projectID)
    , requestData(encodeJson(request))
    , createdAt(Date::now())
    , status(JobStatus::queued)
    , detail(u"Waiting to start"_s)
    , remoteStateRaw(rawText(RemoteState::unsent))
{
}

// The order matters: a completed job counts as saved whatever its stored state says, then the
// stored state decides, and only then the request ID. An empty ID counts as none.
RemoteState GenerationJob::remoteState() const
{
    if (status == JobStatus::completed)
        return RemoteState::saved;
    if (const auto stored = fromRawText<RemoteState>(remoteStateRaw))
        return *stored;
    // Rows from before the field existed hold an empty text. Nothing says that they were never sent.
    return providerRequestID.value_or(QString()).isEmpty() ? RemoteState::sending : RemoteState::accepted;
}

// The caller gives the date, which serves for both creation and last change.
ContactSheet::ContactSheet(std::optional<QUuid> projectID, const QString &title, std::optional<QUuid> comparisonID,
    const QList<QUuid> &assetIDs, Date createdAt)
    : id(QUuid::createUuid())
    , projectID(projectID)
    , title(title)
    , createdAt(createdAt)
    , updatedAt(createdAt)
    , comparisonID(comparisonID)
    , assetIDs(assetIDs)
{
}

// Line breaks and runs of spaces become single spaces before the cut, so they don't use up the 80
// characters. A prompt of nothing but spaces gets the fixed title.
QString contactSheetTitle(const QString &prompt)
{
    const QString title = firstCharacters(prompt.simplified(), 80);
    return title.isEmpty() ? u"Untitled comparison"_s : title;
}

SavedReference::SavedReference(const QString &name, const QString &kind, std::optional<QUuid> projectID,
    const QList<QUuid> &assetIDs, const QString &notes, const QString &subject)
    : id(QUuid::createUuid())
    , name(name)
    , kind(kind)
    , projectID(projectID)
    , assetIDs(assetIDs)
    , notes(notes)
    , subject(subject)
    , createdAt(Date::now())
    , updatedAt(createdAt)
{
}

ClipSequence::ClipSequence(std::optional<QUuid> projectID, const QString &title)
    : id(QUuid::createUuid())
    , projectID(projectID)
    , title(title)
    , createdAt(Date::now())
    , updatedAt(createdAt)
{
}
