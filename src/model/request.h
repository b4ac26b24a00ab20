#pragma once

#include "base/fields.h"
#include "model/enums.h"
#include "model/markup.h"
#include "model/references.h"

#include <QList>
#include <QMap>
#include <QString>
#include <QUuid>

#include <optional>

struct FalModel;

// Who runs a request: the fal.ai queue with the user's own key, the credits gateway, or the retired OpenAI back end.
// The stored text is also the name that generations and the keyring know the provider by.
enum class ProviderID { openAI, fal, credits };
template<>
inline constexpr auto rawValues<ProviderID> = std::to_array<const char *>({"OpenAI", "fal.ai", "Pelora Credits"});

// One AI rewrite of a prompt, and what it cost.
struct PromptImprovement {
    QString from; // the prompt before the rewrite
    std::optional<double> credits;
    std::optional<double> usd;
    bool operator==(const PromptImprovement &) const = default;

    // What is shown of the cost; none if it isn't known.
    std::optional<QString> costText(bool ownKeyAllowed) const;
    static std::optional<QString> total(const QList<PromptImprovement> &improvements, bool ownKeyAllowed);
};
template<>
inline constexpr auto describe<PromptImprovement> = table("PromptImprovement", field("from", &PromptImprovement::from),
    field("credits", &PromptImprovement::credits), field("usd", &PromptImprovement::usd));

// The order for one generation on one model. Jobs, recipes of results and the composer's saved form keep its JSON.
struct GenerationRequest {
    ProviderID provider = ProviderID::fal;
    QString model = u"fal-ai/flux/schnell"_s;
    QString prompt; // as typed, with its @names
    QString size = u"1024x1024"_s;
    QString quality = u"default"_s;
    qint64 count = 1;
    std::optional<qint64> seed;
    QList<QUuid> referenceIDs; // in the order they are sent; marks were drawn on the first
    std::optional<QList<ReferenceBinding>> referenceBindings;
    RelationshipType relationship = RelationshipType::referenceFor; // the link from each reference to each output
    std::optional<QUuid> creditRequestID;                           // lets the gateway find the same paid request again
    std::optional<QUuid> comparisonID;
    std::optional<qint64> comparisonOrder;
    std::optional<QMap<QString, QString>> options;       // the model's settings by field name
    std::optional<QMap<QString, QString>> lengthByModel; // "duration" by model id, when several video models are chosen
    std::optional<bool> shapeChosen;                     // unless this is true, a clip keeps the shape of its image where it can
    std::optional<QString> shot;                         // the camera angle of one member of a shot set
    std::optional<QUuid> layUnder;                       // the clip that gets the sound
    std::optional<bool> keepOwnSound;                    // whether that clip keeps its own sound too
    std::optional<QString> variance;
    std::optional<QUuid> storyShot;
    std::optional<QList<PromptImprovement>> improvements; // oldest first
    std::optional<QList<MarkupBox>> markup;
    std::optional<bool> confineToMarks;     // unless this is false, only the marked areas change
    std::optional<MarkupPiece> markupPiece; // what the model gets instead of the whole marked picture
    std::optional<bool> plainPrompt;        // the prompt is sent exactly as typed

    bool operator==(const GenerationRequest &) const = default;

    // One binding for each of referenceIDs; an image without a binding is called by its position.
    QList<ReferenceBinding> orderedReferences() const;
    // The references that a clip ends with.
    QList<QUuid> endFrameIDs() const;

    // The lineage from one of the references to each output.
    RelationshipType relationshipFor(const QUuid &assetID) const;

    // The same request for another model, with a length of clip that this one makes. `offered` is null when it is unknown.
    GenerationRequest forModel(const QString &id, const FalModel *offered, bool creditsChosen) const;

    // The size that the model is asked for, while `size` is the user's.
    QString sentSize() const { return markupPiece ? markupPiece->size : size; }
    // The piece of a marked picture to send so that the result can be laid back into it; none if the whole does. Throws
    // PeloraError when nothing that the model makes would fit.
    std::optional<MarkupPiece> pieceFor(const FalModel &offered, QSize picture) const;

    // The text that the model gets. Throws PeloraError when a name in the prompt can't be resolved.
    QString submittedPrompt() const;

    // Throws PeloraError with the first reason why this can't be sent. `model` is null when its provider doesn't offer it.
    void validate(const FalModel *model) const;
    // Makes only the checks that need no model: a job that is already paid for goes on even if its model is gone.
    void validateResumed() const;

    // The settings as a JSON document, kept with each output for people and later readers. `model` is null when unknown.
    QString parametersJSON(const FalModel *model) const;

    // The request from which the output can be made again: this one without what belongs to this one run.
    GenerationRequest recipe() const;
    // Reads the recipe that a generation keeps; none if it is absent or unreadable.
    static std::optional<GenerationRequest> fromRecipe(const std::optional<QByteArray> &recipeData);
};
template<>
inline constexpr auto describe<GenerationRequest> = table("GenerationRequest", field("provider", &GenerationRequest::provider),
    field("model", &GenerationRequest::model), field("prompt", &GenerationRequest::prompt),
    field("size", &GenerationRequest::size), field("quality", &GenerationRequest::quality),
    field("count", &GenerationRequest::count), field("seed", &GenerationRequest::seed),
    field("referenceIDs", &GenerationRequest::referenceIDs), field("referenceBindings", &GenerationRequest::referenceBindings),
    field("relationship", &GenerationRequest::relationship), field("creditRequestID", &GenerationRequest::creditRequestID),
    field("comparisonID", &GenerationRequest::comparisonID), field("comparisonOrder", &GenerationRequest::comparisonOrder),
    field("options", &GenerationRequest::options), field("lengthByModel", &GenerationRequest::lengthByModel),
    field("shapeChosen", &GenerationRequest::shapeChosen), field("shot", &GenerationRequest::shot),
    field("layUnder", &GenerationRequest::layUnder), field("keepOwnSound", &GenerationRequest::keepOwnSound),
    field("variance", &GenerationRequest::variance), field("storyShot", &GenerationRequest::storyShot),
    field("improvements", &GenerationRequest::improvements), field("markup", &GenerationRequest::markup),
    field("confineToMarks", &GenerationRequest::confineToMarks), field("markupPiece", &GenerationRequest::markupPiece),
    field("plainPrompt", &GenerationRequest::plainPrompt));
