#include "actions/generate_kind.h"

#include <algorithm>

const GenerateKindInfo &GenerateKindInfo::of(GenerateKind kind)
{
    static const GenerateKindInfo all[]{
        {u"Edit Image"_s, u"Edit"_s, u"What should change? e.g. make the jacket red"_s,
            u"The result is saved as a new version."_s, u"image-to-image"_s, RelationshipType::referenceFor, u"Edit source"_s},
        {u"Animate"_s, u"Animate"_s, u"Describe the motion and the camera"_s,
            u"This image becomes the first frame of a new clip."_s, u"image-to-video"_s, RelationshipType::imageToVideo},
        {u"Variation"_s, u"Generate"_s, u"Describe the alternative you want"_s,
            u"Generates alternatives that use this image as a reference."_s, u"image-to-image"_s, RelationshipType::variationOf},
        {u"Continue Clip"_s, u"Continue"_s, u"What happens next?"_s,
            u"Saves the clip's last frame as an image, then animates from it."_s, u"image-to-video"_s,
            RelationshipType::imageToVideo},
    };
    return all[std::size_t(kind)];
}

static bool suits(GenerateKind kind, const ModelPickerRow &row, const FalCatalog &catalog)
{
    if (makesClip(kind) && row.modelID().endsWith(u"reference-to-video"))
        return false;
    if (row.listing)
        return true;
    const std::optional<FalModel> model = catalog.model(row.modelID());
    if (!model)
        return false;
    const ModelOption option = model->option();
    const bool isVideo = option.mediaType == MediaType::video;
    if (makesClip(kind))
        return isVideo && model->imageInput.kind == FalModel::ImageInput::Kind::single;
    return !isVideo && option.supportsReferences && option.needsPrompt;
}

QList<ModelPickerRow> GenerateModels::rows(GenerateKind kind, const FalCatalog &catalog)
{
    const QString &category = GenerateKindInfo::of(kind).category;
    QList<ModelPickerRow> rows = ModelPickerRow::rows(category, FalCatalog::recommended(category), catalog.models());
    rows.removeIf([&](const ModelPickerRow &row) { return !suits(kind, row, catalog); });
    return rows;
}

std::optional<ModelPickerRow> GenerateModels::preferred(const QList<ModelPickerRow> &rows)
{
    const auto own = std::ranges::find_if(rows, [](const ModelPickerRow &row) { return !row.listing; });
    if (own != rows.end())
        return *own;
    return rows.isEmpty() ? std::nullopt : std::optional(rows.first());
}
