/*
 * Checks a generation request, fits it to a model and works out what is sent and what is recorded.
 * orderedReferences() is the base for much of this: roles, relationships and the numbered images
 * of the prompt all come from its list. validate() goes through the rules and throws a PeloraError
 * with a text for the user at the first one broken. What is kept for repeating a request goes
 * through recipe(), both when it is stored and when it is read.
 */
#include "model/request.h"

#include "base/json.h"
#include "model/fal_model.h"
#include "model/image_format.h"
#include "model/spend.h"
#include "model/video_length.h"

#include <QSet>

#include <algorithm>
#include <cmath>

// Credits come first, with the dollars as an aside. Dollars alone are shown as an estimate, and
// with neither there is no text.
std::optional<QString> PromptImprovement::costText(bool ownKeyAllowed) const
{
    if (credits)
        return Spend::credits(*credits) + (usd ? Spend::aside(*usd, ownKeyAllowed) : QString());
    return usd ? std::optional(Spend::estimate(*usd, ownKeyAllowed)) : std::nullopt;
}

// An amount stays unset unless some improvement has it, so "unknown" doesn't turn into zero.
// Improvements of 2 and 3 credits, one of them with dollars, give 5 credits and those dollars.
std::optional<QString> PromptImprovement::total(const QList<PromptImprovement> &improvements, bool ownKeyAllowed)
{
    PromptImprovement sum;
    for (const PromptImprovement &improvement : improvements) {
        if (improvement.credits)
            sum.credits = sum.credits.value_or(0) + *improvement.credits;
        if (improvement.usd)
            sum.usd = sum.usd.value_or(0) + *improvement.usd;
    }
    return sum.costText(ownKeyAllowed);
}

// One entry for each reference ID, in the same order, so an index into one list fits the other.
// Bindings of images that aren't attached are left out. An image without a binding is named by its
// position: the second one becomes "Reference2".
QList<ReferenceBinding> GenerationRequest::orderedReferences() const
{
    const QList<ReferenceBinding> bindings = referenceBindings.value_or(QList<ReferenceBinding>());
    QList<ReferenceBinding> ordered;
    for (const QUuid &id : referenceIDs) {
        const auto bound = std::find_if(
            bindings.begin(), bindings.end(), [&](const ReferenceBinding &binding) { return binding.assetID == id; });
        ordered.append(bound != bindings.end()
                ? *bound
                : ReferenceBinding{.assetID = id, .label = u"Reference%1"_s.arg(ordered.size() + 1)});
    }
    return ordered;
}

QList<QUuid> GenerationRequest::endFrameIDs() const
{
    QList<QUuid> ids;
    for (const ReferenceBinding &reference : orderedReferences()) {
        if (reference.role == QLatin1String("End frame"))
            ids.append(reference.assetID);
    }
    return ids;
}

// An asset that isn't attached has index -1, for which value() gives a binding without a role, so
// the request's own relationship applies. A variation stays one even if its source is marked for
// editing.
RelationshipType GenerationRequest::relationshipFor(const QUuid &assetID) const
{
    const bool edited = orderedReferences().value(referenceIDs.indexOf(assetID)).role == QLatin1String("Edit source");
    return edited && relationship != RelationshipType::variationOf ? RelationshipType::editedFrom : relationship;
}

GenerationRequest GenerationRequest::forModel(const QString &id, const FalModel *offered, bool creditsChosen) const
{
    GenerationRequest copy = *this;
    copy.model = id;
    copy.lengthByModel.reset();
    if (!offered)
        return copy;
    // Planned from this request rather than the copy, which has already lost its lengths for each
    // model.
    const auto lengths = VideoLength::plan(*this, {*offered}, creditsChosen || provider == ProviderID::credits);
    if (!lengths.isEmpty()) {
        // The other options are kept; only the duration is set or replaced.
        copy.options = options.value_or(QMap<QString, QString>());
        copy.options->insert(u"duration"_s, lengths.first().value);
    }
    return copy;
}

// No piece means that the whole picture is sent. The picture must have a height, since its shape
// is a quotient.
std::optional<MarkupPiece> GenerationRequest::pieceFor(const FalModel &offered, QSize picture) const
{
    constexpr double mostOff = 0.02; // what is laid back may be 3 % off, and models round their sides
    const QStringList sizes = offered.exactSizes();
    // Only an explicit false turns the confinement off.
    if (!markup || markup->isEmpty() || confineToMarks == false || sizes.isEmpty()) // without a size it keeps the picture's
        return std::nullopt;
    const double shape = double(picture.width()) / picture.height();
    // A shape of 1 fits a picture of 1000 × 1010, which is 1 % off, but not one of 1000 × 1050,
    // which is 5 % off. The list is asked first because shapeOf() is used without a check.
    const bool fits = sizes.contains(size) && std::abs(*shapeOf(size) / shape - 1) < mostOff;
    // A few fixed sizes are small for a whole picture.
    if (fits && offered.sizing.kind != FalModel::Sizing::Kind::sizes)
        return std::nullopt;
    const std::optional<MarkupPiece> piece = Markup::patch(*markup, picture, sizes);
    // If no piece can be cut but the chosen size fits, the whole picture will do. The error is for
    // the case where neither works.
    if (!piece && !fits) {
        throw PeloraError(u"%1 can’t make a picture that holds all marked areas of this one. Mark a smaller part, or turn off "
                          "“Change only the marked areas”."_s.arg(offered.name));
    }
    return piece;
}

QString GenerationRequest::submittedPrompt() const
{
    // A plain prompt skips the check of names too, so an "@" in it is ordinary text.
    if (plainPrompt == true)
        return prompt;
    // Resolved even when the prompt is empty, because bad reference names have to throw in that
    // case as well.
    const QString resolved = ReferenceMentions::resolve(prompt, orderedReferences());
    // Tools that work without a prompt get none, rather than a list of their own input.
    return prompt.isEmpty() ? QString() : resolved + Markup::instruction(markup.value_or(QList<MarkupBox>()));
}

// The checks that need no model. validate() runs them first and relies on the size being known
// afterwards.
void GenerationRequest::validateResumed() const
{
    if (count < 1 || count > 4)
        throw PeloraError(u"Choose between 1 and 4 outputs."_s);
    if (!ImageFormat::find(size))
        throw PeloraError(u"Unsupported image size."_s);
    if (provider == ProviderID::openAI)
        throw PeloraError(u"This request used an OpenAI key, which Pelora no longer uses. Choose a model in the "
                          "composer and generate again."_s);
}

void GenerationRequest::validate(const FalModel *model) const
{
    validateResumed();
    if (!model)
        throw PeloraError(u"Choose a supported model."_s);
    const ModelOption option = model->option();
    const qsizetype endFrames = endFrameIDs().size();
    // End frames don't count as inputs: three references with one end frame are two inputs. An end
    // frame alone therefore doesn't satisfy a model that needs an image.
    const qsizetype inputs = referenceIDs.size() - endFrames;

    if (option.needsPrompt && prompt.trimmed().isEmpty())
        throw PeloraError(u"Enter a prompt first."_s);
    if (markup && !markup->isEmpty() && referenceIDs.isEmpty())
        throw PeloraError(u"Marks need the image they were drawn on. Attach it as the first reference."_s);
    if (endFrames > 1)
        throw PeloraError(u"Mark only one reference as the end frame."_s);
    if (endFrames == 1 && !option.supportsEndFrame)
        throw PeloraError(
            option.name + u" does not accept an end frame. Change that reference's role or choose another model."_s);
    // The size is looked up without a check here, since validateResumed() has already thrown for
    // an unknown one.
    if (option.ratios && !option.ratios->contains(ImageFormat::find(size)->ratio))
        throw PeloraError(
            u"%1 supports these ratios: %2. Choose one of these ratios."_s.arg(option.name, option.ratios->join(u", "_s)));
    if (option.maxCount < count)
        throw PeloraError(u"%1 returns %2 per request. Lower the image count."_s.arg(
            option.name, option.maxCount == 1 ? u"one output"_s : u"up to %1 outputs"_s.arg(option.maxCount)));
    if (!referenceIDs.isEmpty() && !option.supportsReferences)
        throw PeloraError(option.name + u" is text-only. Choose a model that accepts images to use references."_s);
    if (option.requiresReference && inputs == 0)
        throw PeloraError(option.name + u" needs an input image. Attach a reference first."_s);
    // Called only for what it throws: names that clash and mentions of nothing attached.
    submittedPrompt();
    if (QSet<QUuid>(referenceIDs.begin(), referenceIDs.end()).size() < referenceIDs.size())
        throw PeloraError(u"A reference image is attached more than once."_s);
    // The model's limit is kept between 0 and 8, so one that allows 12 still gets at most 8.
    if (const qint64 most = std::clamp<qint64>(option.maxReferences, 0, 8); inputs > most)
        throw PeloraError(
            most == 1 ? option.name + u" accepts one input image."_s : u"Use up to %1 reference images."_s.arg(most));
}

QString GenerationRequest::parametersJSON(const FalModel *model) const
{
    // Without a model the output is described as an image, with size, quality and format.
    const MediaType output = model ? model->output : MediaType::image;
    QJsonObject document{{"outputs", count}, {"billingSource", provider == ProviderID::credits ? "peloraCredits" : "byok"}};
    if (output != MediaType::audio)
        document.insert(u"size", size);
    if (output == MediaType::image) {
        document.insert(u"quality", quality);
        document.insert(u"output_format", "png");
    }
    if (seed)
        document.insert(u"seed", *seed);
    if (options && !options->isEmpty())
        document.insert(u"options", toJson(*options));
    if (variance)
        document.insert(u"variation", *variance);
    if (shot)
        document.insert(u"shot", *shot);
    if (improvements && !improvements->isEmpty()) {
        document.insert(u"improvements", toJson(*improvements));
        // The text that the first improvement started from is what the user had before any of
        // them.
        document.insert(u"originalPrompt", improvements->first().from);
    }
    if (markup && !markup->isEmpty())
        document.insert(u"markup", toJson(*markup));
    if (!referenceIDs.isEmpty()) {
        document.insert(u"references", toJson(orderedReferences()));
        // A record must be possible for a request that failed its checks, so bad names only leave
        // out this member.
        try {
            document.insert(u"submittedPrompt", submittedPrompt());
        } catch (const PeloraError &) {
            // Nothing was sent with such names.
        }
    }
    if (creditRequestID)
        document.insert(u"creditRequestID", uuidText(*creditRequestID));
    return QString::fromUtf8(jsonText(document, JsonStyle::Pretty));
}

// Takes out the IDs and the place in a comparison that belong to one run, and the piece cut for
// it. A repeated request would otherwise carry those of the old run.
GenerationRequest GenerationRequest::recipe() const
{
    GenerationRequest recipe = *this;
    recipe.creditRequestID.reset();
    recipe.comparisonID.reset();
    recipe.comparisonOrder.reset();
    recipe.markupPiece.reset();
    return recipe;
}

std::optional<GenerationRequest> GenerationRequest::fromRecipe(const std::optional<QByteArray> &recipeData)
{
    const auto stored = recipeData ? decodeJsonIfValid<GenerationRequest>(*recipeData) : std::nullopt;
    // Stripped again on reading, so stored data that still has those fields can't bring them back.
    // Missing or undecodable data gives no recipe.
    return stored ? std::optional(stored->recipe()) : std::nullopt;
}
