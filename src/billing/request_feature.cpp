#include "billing/request_feature.h"

#include "model/audio_kind.h"
#include "model/built_in_models.h"
#include "model/request.h"
#include "providers/fal_catalog.h"

static const char *nameOf(const GenerationRequest &request, const FalCatalog &catalog)
{
    const BuiltInModels &models = builtIn();
    const auto is = [&](const auto &model) { return model.id == request.model; };
    const auto among = [&](const auto &list) { return std::ranges::any_of(list, is); };

    if (request.comparisonID)
        return "compare";
    if (request.storyShot)
        return request.relationship == RelationshipType::imageToVideo ? "storyboard-clip" : "storyboard-still";
    if (request.shot)
        return "shot-set";
    if (request.variance)
        return "variation";
    if (request.relationship == RelationshipType::upscaledFrom)
        return "upscale";
    if (among(FalCatalog::cutOutTools()))
        return "cut-out";

    if (request.layUnder)
        return among(models.clipMusicModels) && !is(models.clipKling) ? "clip-music" : "clip-sound";
    if (const auto kind = audioKindOf(request.model))
        return kind == AudioKind::voice ? "voice" : kind == AudioKind::music ? "music" : "sound-effect";
    if (among(models.clipModels))
        return is(models.clipMusic) ? "clip-music" : "clip-sound";
    if (is(models.cleanUp))
        return "sound-clean";
    if (is(models.splitParts))
        return "sound-split";
    if (is(models.pullOut))
        return "sound-pull-out";
    if (among(models.extendModels) || among(models.soundTools))
        return "sound-extend";

    const bool fromText = request.referenceIDs.isEmpty();
    if (const auto model = catalog.model(request.model); model && model->output == MediaType::video)
        return fromText ? "text-to-video" : "image-to-video";
    if (request.markup && !request.markup->isEmpty() && request.confineToMarks != false)
        return "edit-marked";
    if (request.relationship == RelationshipType::editedFrom
        || (!fromText && request.orderedReferences().first().role == QLatin1String("Edit source")))
        return "edit";
    return fromText ? "text-to-image" : "image-with-references";
}

QString feature(const GenerationRequest &request, const FalCatalog &catalog)
{
    return QString::fromLatin1(nameOf(request, catalog));
}
