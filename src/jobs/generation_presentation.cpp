/*
 * Works out how a running request is shown: on top of which asset, as what kind of work, in which
 * shape and with which words. GenerationPresentation::of() picks a candidate asset, and workKind()
 * decides through clipWork() or pictureWork() whether the request works on it in place. Without
 * such an asset, the requested size alone gives the shape.
 */
#include "jobs/generation_presentation.h"

#include "model/built_in_models.h"
#include "model/image_format.h"
#include "providers/fal_catalog.h"

#include <algorithm>

template<class Model>
static bool lists(const QList<Model> &models, const QString &id)
{
    return std::ranges::find(models, id, &Model::id) != models.end();
}

// Goes from the first reference up its parent links, keeping parents that it is a frame of.
// Without references the ID is null; a clip whose record is gone is skipped.
Rows<Asset> clipsOfFirstFrame(const Tables &tables, const GenerationRequest &request)
{
    Rows<Asset> clips;
    for (const AssetRelationship *link : tables.parentEdges.of(request.referenceIDs.value(0))) {
        const Asset *clip = tables.assets.record(link->parentAssetID);
        if (fromRawText<RelationshipType>(link->relationshipType) == RelationshipType::frameOf && clip)
            clips.append(clip);
    }
    return clips;
}

static std::optional<InPlaceWork::Kind> clipWork(const Tables &tables, const GenerationRequest &request, const Asset &clip)
{
    if (request.layUnder == clip.id) {
        // clipKling counts as sound even if the music list has it.
        const bool music = lists(builtIn().clipMusicModels, request.model) && request.model != builtIn().clipKling.id;
        return music ? InPlaceWork::ClipMusic : InPlaceWork::ClipSound;
    }
    // Compares pointers, so the clip has to be the record from these same tables, not a copy.
    if (request.relationship == RelationshipType::imageToVideo && clipsOfFirstFrame(tables, request).contains(&clip))
        return InPlaceWork::ContinueClip;
    return std::nullopt;
}

static std::optional<InPlaceWork::Kind> pictureWork(const FalCatalog &catalog, const GenerationRequest &request)
{
    // The recorded relationship decides before the model does; the tool lists serve requests that
    // say neither upscale nor animate.
    if (request.relationship == RelationshipType::upscaledFrom)
        return InPlaceWork::Upscale;
    if (request.relationship == RelationshipType::imageToVideo)
        return InPlaceWork::Animate;
    if (lists(FalCatalog::upscaleTools(), request.model))
        return InPlaceWork::Upscale;
    if (lists(FalCatalog::cutOutTools(), request.model))
        return InPlaceWork::CutOut;
    const bool edits =
        request.relationship == RelationshipType::editedFrom || request.orderedReferences().value(0).role == u"Edit source"_s;
    const auto model = catalog.model(request.model);
    // A model that the catalog doesn't know still counts as an edit; a known one that makes video
    // doesn't.
    if (!edits || (model && model->output == MediaType::video))
        return std::nullopt;
    // A missing confineToMarks means yes. Only an explicit false turns marks into a plain edit.
    const bool marked = request.markup && !request.markup->isEmpty() && request.confineToMarks.value_or(true);
    return marked ? InPlaceWork::EditMarked : InPlaceWork::Edit;
}

std::optional<InPlaceWork::Kind> workKind(
    const Tables &tables, const FalCatalog &catalog, const GenerationRequest &request, const Asset &asset)
{
    // Before the check of the first reference, because a clip may instead be what the sound is
    // laid under, or the parent of that reference.
    if (asset.type() == MediaType::video)
        return clipWork(tables, request, asset);
    if (asset.type() == MediaType::audio || request.referenceIDs.value(0) != asset.id)
        return std::nullopt;
    return pictureWork(catalog, request);
}

static double aspectOf(const Asset &asset, double otherwise)
{
    // 1920 by 1080 gives about 1.78. A missing side would mean zero or a division by it, so the
    // fallback is used.
    return asset.width > 0 && asset.height > 0 ? double(asset.width) / double(asset.height) : otherwise;
}

GenerationPresentation GenerationPresentation::of(
    const Tables &tables, const FalCatalog &catalog, const std::optional<GenerationRequest> &request)
{
    if (!request)
        return {};
    const GenerationPresentation plain{.aspect = shapeOf(request->size).value_or(1)};
    const Asset *first = tables.assets.record(request->referenceIDs.value(0));
    // This comes before the search for clips, so a frame that isn't live hides its clip as well.
    if (!isLive(first))
        return plain;
    // Whoever animates a frame saved from a clip sees the clip go on.
    if (request->relationship == RelationshipType::imageToVideo) {
        for (const Asset *clip : clipsOfFirstFrame(tables, *request)) {
            const auto kind = workKind(tables, catalog, *request, *clip);
            if (isLive(clip, MediaType::video) && kind)
                return {clip, *kind, aspectOf(*clip, plain.aspect)};
        }
    }
    const auto kind = workKind(tables, catalog, *request, *first);
    // A picture without dimensions isn't shown as the source, whereas a clip above is, in the
    // requested shape.
    if (!kind || first->width < 1 || first->height < 1)
        return plain;
    return {first, *kind, aspectOf(*first, plain.aspect)};
}

static QString doing(InPlaceWork::Kind kind, qsizetype boxes, const QString &scale)
{
    // There is no default, so that a compiler can point out a kind that was forgotten. Generate
    // leaves the switch for the general word below.
    switch (kind) {
    case InPlaceWork::Generate:
        break;
    case InPlaceWork::Edit:
        return u"Editing"_s;
    case InPlaceWork::EditMarked:
        return boxes == 1 ? u"Editing the marked area"_s : u"Editing the marked areas"_s;
    case InPlaceWork::ClipSound:
        return u"Making this clip's sound"_s;
    case InPlaceWork::ClipMusic:
        return u"Scoring this clip"_s;
    case InPlaceWork::Animate:
        return u"Animating"_s;
    case InPlaceWork::ContinueClip:
        return u"Continuing"_s;
    case InPlaceWork::CutOut:
        return u"Cutting out"_s;
    case InPlaceWork::Upscale:
        // A scale of "2" gives "Upscaling 2×".
        return scale.isEmpty() ? u"Upscaling"_s : u"Upscaling %1×"_s.arg(scale);
    }
    return u"Generating"_s;
}

// EditMarked with one box and a model called M reads "Editing the marked area with M". The boxes
// matter only for that kind, the scale only for Upscale.
QString line(InPlaceWork::Kind kind, const QString &model, qsizetype boxes, const QString &scale)
{
    return doing(kind, boxes, scale) + u" with "_s + model;
}
