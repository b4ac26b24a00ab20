#include "support/hosted_models.h"

#include "base/json.h"
#include "model/audio_kind.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"

#include <algorithm>

static const QList<FalListing> &hosted()
{
    static const QList<FalListing> all = [] {
        QList<FalListing> listings{
            {"studio/watercolor", "Watercolor", "text-to-image", "Soft washes and visible paper, from a short prompt"},
            {"studio/linocut", "Linocut", "text-to-image", "Bold prints in two or three colors"},
            {"studio/paper-theatre", "Paper Theatre", "text-to-image", "Layered paper scenes with real shadows"},
            {"studio/from-sketch", "Sketch to Picture", "text-to-image", "Paints over a sketch that you draw"},
            {"studio/relight", "Relight", "image-to-image", "Changes where the light of a picture comes from"},
            {"studio/seasons", "Seasons", "image-to-image", "Takes a landscape through the year"},
            {"studio/tabletop", "Tabletop", "text-to-video", "Miniature scenes, filmed from close by"},
            {"studio/living-photo", "Living Photo", "image-to-video", "A few seconds of gentle movement"},
        };
        for (const FalCatalog::Category &category : FalCatalog::categories())
            listings += FalCatalog::recommended(category.id);
        for (const FalListing &tool : FalCatalog::upscaleTools() + FalCatalog::cutOutTools() + QList{FalCatalog::cameraTool()}) {
            if (std::ranges::find(listings, tool.id, &FalListing::id) == listings.end())
                listings.append(tool);
        }
        return listings;
    }();
    return all;
}

static const FalListing *listingOf(const QString &id)
{
    const auto found = std::find_if(hosted().begin(), hosted().end(), [&](const FalListing &each) { return each.id == id; });
    return found == hosted().end() ? nullptr : &*found;
}

QJsonObject hostedModels(const QUrlQuery &query)
{
    const QString category = query.queryItemValue("category", QUrl::FullyDecoded);
    const QString words = query.queryItemValue("q", QUrl::FullyDecoded);
    QJsonArray models;
    for (const FalListing &each : hosted()) {
        const QString text = each.id + u' ' + each.name + u' ' + each.summary;
        if (each.category == category && text.contains(words, Qt::CaseInsensitive)
            && models.size() < query.queryItemValue("limit").toInt()) {
            models.append(QJsonObject{{"endpoint_id", each.id},
                {"metadata",
                    QJsonObject{{"display_name", each.name}, {"category", each.category}, {"description", each.summary}}}});
        }
    }
    return {{"models", models}};
}

static bool isOneOf(const QList<FalListing> &tools, const QString &id)
{
    return std::ranges::find(tools, id, &FalListing::id) != tools.end();
}

// The fields of tools, which take little but a picture; none for other models.
static std::optional<QJsonObject> toolInputs(const QString &id)
{
    static const QJsonObject picture{{"type", "string"}};
    if (isOneOf(FalCatalog::upscaleTools(), id)) {
        const int largest = id.contains(u"seedvr") ? 10 : 4;
        const QJsonObject factor{{"type", "number"}, {"minimum", 1}, {"maximum", largest}, {"default", 2}};
        return QJsonObject{{"image_url", picture}, {"upscale_factor", factor}};
    }
    if (id == u"fal-ai/sam-3/image")
        return QJsonObject{{"image_url", picture}, {"prompt", QJsonObject{{"type", "string"}, {"default", "wheel"}}}};
    if (isOneOf(FalCatalog::cutOutTools(), id))
        return QJsonObject{{"image_url", picture}};
    return std::nullopt;
}

// The fields that models of a kind take. Not all of them take the same, as with real ones.
static QJsonObject inputsOf(const FalListing &model)
{
    if (const auto inputs = toolInputs(model.id))
        return *inputs;
    static const QJsonObject all = decodeJson<QJsonObject>(R"({
        "prompt": {"type": "string"},
        "seed": {"type": "integer"},
        "sketch_url": {"type": "string"},
        "image_size": {"anyOf": [{"$ref": "#/components/schemas/ImageSize"}]},
        "fixed_size": {"type": "string", "enum": ["auto", "1024x1024", "1536x1024", "1024x1536"], "default": "auto"},
        "horizontal_angle": {"type": "number", "minimum": 0, "maximum": 360, "default": 0},
        "vertical_angle": {"type": "number", "minimum": -30, "maximum": 90, "default": 0},
        "zoom": {"type": "number", "minimum": 0, "maximum": 10, "default": 5},
        "num_images": {"type": "integer", "minimum": 1, "maximum": 4, "default": 1},
        "output_format": {"type": "string", "enum": ["jpeg", "png"], "default": "png"},
        "image_urls": {"type": "array"},
        "image_url": {"type": "string"},
        "end_image_url": {"type": "string"},
        "aspect_ratio": {"type": "string", "enum": ["16:9", "9:16", "1:1"], "default": "16:9"},
        "duration": {"type": "string", "enum": ["4", "6", "8"], "default": "6"},
        "resolution": {"type": "string", "enum": ["720p", "1080p"], "default": "720p"},
        "generate_audio": {"type": "boolean", "default": true}
    })");
    const bool isClip = model.category.endsWith(u"video");
    const bool movesCamera = model.id == FalCatalog::cameraTool().id;
    QStringList fields{"seed"};
    if (movesCamera)
        fields += FalModel::cameraFields();
    else
        fields += "prompt";
    if (model.id == u"studio/from-sketch")
        fields += "sketch_url";
    if (model.category == u"image-to-image" || model.id.endsWith(u"reference-to-video"))
        fields += "image_urls";
    else if (model.category == u"image-to-video")
        fields += {"image_url", "end_image_url"};
    if (isClip)
        fields += {"aspect_ratio", "duration", "resolution", "generate_audio"};
    else
        fields += {movesCamera || model.id.contains(u"flux") ? "image_size" : "aspect_ratio", "output_format"};
    if (!isClip && !model.id.startsWith(u"xai"))
        fields += "num_images";

    QJsonObject inputs;
    for (const QString &field : fields)
        inputs.insert(field, all[field]);
    if (model.id.contains(u"gpt-image-1")) {
        inputs.remove(u"aspect_ratio");
        inputs.insert(u"image_size", all[u"fixed_size"]);
    }
    return inputs;
}

std::optional<QJsonObject> hostedModelDocument(const QString &id)
{
    const FalListing *model = listingOf(id);
    if (!model)
        return std::nullopt;
    const auto content = [](const char *schema) {
        const QJsonObject reference{{"$ref", u"#/components/schemas/%1"_s.arg(QLatin1String(schema))}};
        return QJsonObject{{"content", QJsonObject{{"application/json", QJsonObject{{"schema", reference}}}}}};
    };
    const QJsonObject inputs = inputsOf(*model);
    QJsonArray required;
    for (const char *field : {"prompt", "sketch_url", "image_urls", "image_url"}) {
        if (inputs.contains(QLatin1String(field)) && !inputs[QLatin1String(field)][u"default"].isString())
            required.append(field);
    }
    const QString output = model->category.endsWith(u"video") ? u"video"_s : u"images"_s;
    const QJsonObject schemas{{"Input", QJsonObject{{"properties", inputs}, {"required", required}}},
        {"Output", QJsonObject{{"properties", QJsonObject{{output, QJsonObject()}}}}}, {"ImageSize", QJsonObject()}};
    const QJsonObject submit{{"post", QJsonObject{{"requestBody", content("Input")}}}};
    const QJsonObject result{{"get", QJsonObject{{"responses", QJsonObject{{"200", content("Output")}}}}}};
    return QJsonObject{{"paths", QJsonObject{{u'/' + id, submit}, {u'/' + id + u"/requests/{request_id}"_s, result}}},
        {"components", QJsonObject{{"schemas", schemas}}}};
}

QJsonValue hostedModelLength(const QString &id)
{
    const FalListing *model = listingOf(id);
    return model ? inputsOf(*model)[u"duration"][u"default"] : QJsonValue(QJsonValue::Undefined);
}

QString hostedModelUnit(const QString &id)
{
    if (isOneOf(FalCatalog::upscaleTools(), id))
        return u"megapixel"_s;
    const QList<FalModel> &sounds = builtIn().audio + builtIn().soundTools;
    if (std::ranges::find(sounds, id, &FalModel::id) != sounds.end())
        return audioKindOf(id) == AudioKind::voice ? u"1000 characters"_s : u"minute"_s;
    const FalListing *model = listingOf(id);
    return model && model->category.endsWith(u"video") ? u"second"_s : u"image"_s;
}
