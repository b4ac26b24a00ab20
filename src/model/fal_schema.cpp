/*
 * Builds a `FalModel` from the OpenAPI document that a provider publishes for one endpoint.
 * `FalSchema::model` follows the references to the request and reply schemas, turns the request
 * into an `InputSchema`, and lets small functions read one trait each from it: sizing, input
 * images, settings, defaults. A trait that the document doesn't describe in a known form is left
 * out, whereas an unusable schema, an output of another kind or a required input without a usable
 * default ends in a `PeloraError`. The image input has to be found before the reference limit and
 * the defaults, which both depend on it.
 */
#include "model/fal_schema.h"

#include "model/image_format.h"

#include <QSet>

#include <algorithm>
#include <array>
#include <cmath>

using Setting = FalModel::Setting;
using Texts = std::initializer_list<const char *>;

namespace {

// What a request to the model may hold.
struct InputSchema {
    // Every value is an object, as `FalSchema::model` checks this before it builds the input.
    QJsonObject properties;
    QSet<QString> required;

    bool has(const QString &field) const { return properties.contains(field); }
    // An absent field gives an empty object, so the readers below find no choices or limits in it
    // and need no `has` first.
    QJsonObject property(const QString &field) const { return properties.value(field).toObject(); }
    // The order of the names is their rank: the first one present wins, even if others are there
    // too.
    std::optional<QString> firstOf(Texts fields) const
    {
        const auto found = std::find_if(fields.begin(), fields.end(), [this](const char *field) { return has(field); });
        return found == fields.end() ? std::nullopt : std::optional<QString>(*found);
    }
};

} // namespace

// An absent value fails here, while an empty object passes.
static bool holdsOnlyObjects(const QJsonValue &value)
{
    const QJsonObject object = value.toObject();
    return value.isObject() && std::all_of(object.begin(), object.end(), [](const QJsonValue &each) { return each.isObject(); });
}

// The named schema that stands at the path by reference; none for one written in place.
static QJsonValue schemaAt(const QStringList &path, QJsonValue node, const QJsonObject &named)
{
    // A missing key gives an undefined value whose object is empty, so a broken path runs on to
    // the end and yields no reference.
    for (const QString &key : path)
        node = node.toObject().value(key);
    // Only the last part counts: "#/components/schemas/FluxInput" is looked up as "FluxInput".
    const QStringList reference = node.toObject().value(u"$ref").toString().split(u'/', Qt::SkipEmptyParts);
    return reference.isEmpty() ? QJsonValue::Undefined : named.value(reference.last());
}

// A schema without "anyOf" is its own single variant. With "anyOf" only the entries count, so an
// "enum" or "type" beside it isn't seen by callers. An optional field such as {"anyOf": [{"type":
// "integer"}, {"type": "null"}]} gives two variants.
static QList<QJsonObject> variants(const QJsonObject &schema)
{
    const QJsonValue anyOf = schema.value(u"anyOf");
    if (!anyOf.isArray())
        return {schema};
    QList<QJsonObject> result;
    for (const QJsonValue &each : anyOf.toArray()) {
        if (each.isObject())
            result.append(each.toObject());
    }
    return result;
}

template<class Condition>
static bool anyVariant(const QJsonObject &schema, Condition condition)
{
    const QList<QJsonObject> all = variants(schema);
    return std::any_of(all.begin(), all.end(), condition);
}

// A "type" that is a list of names reads as an empty text here and matches none of the types asked
// for.
static bool hasType(const QJsonObject &schema, QStringView type)
{
    return schema.value(u"type").toString() == type;
}

// The choices of the first variant whose choices are all texts.
static QStringList enumValues(const QJsonObject &schema)
{
    for (const QJsonObject &variant : variants(schema)) {
        const QJsonValue choices = variant.value(u"enum");
        const QJsonArray list = choices.toArray();
        // One number or null among the choices rules out the variant: ["auto", 5] is passed over
        // here, and `mixedValues` then reads it as "auto" and "5".
        if (choices.isArray() && std::all_of(list.begin(), list.end(), [](const QJsonValue &each) { return each.isString(); }))
            return fromJson<QStringList>(choices);
    }
    return {};
}

// "5" for 5 and 5.0, "2.5" for 2.5.
static std::optional<QString> text(const QJsonValue &value)
{
    if (value.isString())
        return value.toString();
    if (value.isDouble())
        return QString::fromLatin1(jsonText(value));
    return std::nullopt;
}

// The choices of the first variant that has any, as far as they are texts or numbers.
static QStringList mixedValues(const QJsonObject &schema)
{
    for (const QJsonObject &variant : variants(schema)) {
        if (!variant.value(u"enum").isArray())
            continue;
        QStringList values;
        for (const QJsonValue &each : variant.value(u"enum").toArray()) {
            if (const auto value = text(each))
                values.append(*value);
        }
        // The first "enum" decides, even if nothing in it was usable; later variants aren't tried.
        return values;
    }
    return {};
}

// The whole numbers from 1 on that a short range allows.
static QStringList wholeRange(const QJsonObject &schema)
{
    for (const QJsonObject &variant : variants(schema)) {
        // Fractions are rounded inwards, so 2.5 to 6.2 gives 3 to 6. A missing end becomes NaN,
        // with which every comparison below is false.
        const double lower = std::ceil(variant.value(u"minimum").toDouble(NAN));
        const double upper = std::floor(variant.value(u"maximum").toDouble(NAN));
        // A range of a single number offers no choice and is skipped, and a span above 60 would
        // make too long a list: 3 to 15 passes with 13 values, 1 to 100 doesn't.
        if (!(lower < upper && upper - lower <= 60)) // also when an end is missing
            continue;
        // Beyond qint64 no two doubles are so close.
        QStringList values;
        for (qint64 number = std::max(qint64(lower), qint64(1)); number <= qint64(upper); ++number)
            values.append(QString::number(number));
        return values;
    }
    return {};
}

static InputSchema inputSchema(const QJsonObject &schema)
{
    InputSchema input{.properties = schema.value(u"properties").toObject()};
    for (const QJsonValue &name : schema.value(u"required").toArray()) {
        if (name.isString())
            input.required.insert(name.toString());
    }
    return input;
}

static std::optional<MediaType> outputType(const QJsonObject &properties)
{
    // Video is tested first, so a reply that holds both a clip and an image counts as video.
    if (properties.contains(u"video"))
        return MediaType::video;
    if (properties.contains(u"images") || properties.contains(u"image"))
        return MediaType::image;
    return std::nullopt;
}

static qint64 maxCount(const InputSchema &input)
{
    const QString field = u"num_images"_s;
    // Without a stated maximum the count is 4, which is also the ceiling: a maximum of 10 gives 4,
    // and one of 0 gives 1.
    return input.has(field) ? std::clamp(input.property(field).value(u"maximum").toInteger(4), qint64(1), qint64(4)) : 1;
}

static bool isSize(const QString &value)
{
    // "1024x1024" has two whole numbers and passes; "auto" has one part and fails.
    const QStringList parts = value.split(u'x', Qt::SkipEmptyParts);
    return parts.size() == 2 && wholeNumber(parts[0]) && wholeNumber(parts[1]);
}

static QStringList offeredRatios()
{
    QStringList ratios;
    for (const ImageFormat &format : ImageFormat::all())
        ratios.append(format.ratio);
    // Sorting is by text, which puts "16:9" before "1:1", since "6" comes before ":".
    ratios.sort();
    ratios.removeDuplicates();
    return ratios;
}

// The cases go from the most exact to the loosest, and "image_size" wins over "aspect_ratio" when
// it can be used. The order matters for a field that takes either free dimensions or a named size:
// it's treated as dimensions.
static FalModel::Sizing sizing(const InputSchema &input)
{
    using Kind = FalModel::Sizing::Kind;

    const QString size = u"image_size"_s;
    // The slash makes the whole name count: a schema called "CustomImageSize" doesn't match.
    const bool takesDimensions = anyVariant(input.property(size),
        [](const QJsonObject &variant) { return variant.value(u"$ref").toString().endsWith(u"/ImageSize"); });
    if (takesDimensions)
        return {Kind::dimensions, size};
    const QStringList sizes = enumValues(input.property(size));
    // One entry like "1024x1024" is enough, and the list is kept whole, "auto" included. A field
    // with nothing but named sizes falls through to "aspect_ratio".
    if (std::any_of(sizes.begin(), sizes.end(), isSize))
        return {Kind::sizes, size, sizes};

    const QString aspect = u"aspect_ratio"_s;
    const QJsonObject property = input.property(aspect);
    const QStringList ratios = enumValues(property);
    if (!ratios.isEmpty())
        return {Kind::aspect, aspect, ratios};
    // A text without listed choices tells nothing of what it accepts, so the app's own ratios are
    // offered. A "const" allows just one value and leaves nothing to choose.
    const bool takesAnyText = anyVariant(
        property, [](const QJsonObject &variant) { return hasType(variant, u"string") && !variant.contains(u"enum"); });
    if (takesAnyText && !property.contains(u"const"))
        return {Kind::aspect, aspect, offeredRatios()};
    return {};
}

// Lists come before single addresses, and well-known names before names matched by their ending.
// The keys are sorted, so among several matching endings the alphabetically first is taken.
static FalModel::ImageInput imageInput(const InputSchema &input)
{
    using Kind = FalModel::ImageInput::Kind;
    const auto found = [&](Kind kind, const QString &field) {
        return FalModel::ImageInput{kind, field, input.required.contains(field)};
    };

    if (const auto field = input.firstOf({"image_urls"}))
        return found(Kind::list, *field);
    const QStringList fields = input.properties.keys();
    for (const QString &field : fields) {
        if (field.endsWith(u"image_urls") && hasType(input.property(field), u"array"))
            return found(Kind::list, field);
    }
    if (const auto field = input.firstOf({"image_url", "start_image_url", "first_frame_url", "input_image_url"}))
        return found(Kind::single, *field);
    for (const QString &field : fields) {
        // An unusual name counts only if the field is required: an optional "mask_image_url" is
        // passed over. A second required one isn't picked up here and makes `defaults` refuse the
        // model, unless it has a default.
        if (field.endsWith(u"image_url") && input.required.contains(field))
            return found(Kind::single, field);
    }
    return {};
}

static std::optional<qint64> mostReferences(const InputSchema &input, const FalModel::ImageInput &images)
{
    for (const QJsonObject &variant : variants(input.property(images.field))) {
        // A missing "maxItems" reads as 0, and 0 is taken as no stated limit.
        const qint64 most = variant.value(u"maxItems").toInteger();
        if (images.kind == FalModel::ImageInput::Kind::list && most > 0)
            return most;
    }
    return std::nullopt;
}

// Either field marks an upscaler, both for the prompt rule and for `enlargeSetting`;
// "upscale_factor" is preferred.
static const Texts enlargeFields{"upscale_factor", "scale"};

// Beside "multi_prompt" one of the two is needed, though neither is listed as required. And a text that stands in for a prompt
// that is left out is made, and billed: only an upscaler, which keeps to its image, may do with that.
static bool needsPrompt(const InputSchema &input)
{
    const bool hasText = !input.property(u"prompt"_s).value(u"default").toString().isEmpty();
    return input.required.contains(u"prompt"_s) || (input.has(u"prompt"_s) && input.has(u"multi_prompt"_s))
        || (hasText && !input.firstOf(enlargeFields));
}

// Text choices make a choice setting; otherwise listed numbers, then a short range, make a number
// setting. ["5", "10"] is a choice, [5, 10] a number with the values "5" and "10", and a minimum
// of 3 with a maximum of 6 gives "3" to "6". A single listed value isn't worth a setting, and an
// absent field yields none.
static std::optional<Setting> valueSetting(const InputSchema &input, const QString &field, const QString &label)
{
    const QJsonObject property = input.property(field);
    Setting setting{.field = field, .label = label, .defaultValue = text(property.value(u"default"))};
    setting.values = enumValues(property);
    if (setting.values.size() >= 2)
        return setting;
    setting.kind = Setting::Kind::number;
    setting.values = mixedValues(property);
    if (setting.values.size() < 2)
        setting.values = wholeRange(property);
    return setting.values.isEmpty() ? std::nullopt : std::optional(setting);
}

static std::optional<Setting> enlargeSetting(const InputSchema &input)
{
    const auto field = input.firstOf(enlargeFields);
    if (!field)
        return std::nullopt;
    const double smallest = input.property(*field).value(u"minimum").toDouble(NAN);
    const double largest = input.property(*field).value(u"maximum").toDouble(NAN);
    Setting setting{.field = *field, .label = "Enlarge by", .kind = Setting::Kind::number};
    for (const int factor : {2, 3, 4}) {
        // Both limits must be stated, as a comparison with NaN fails. Limits of 1 and 2.5 leave
        // only 2.
        if (smallest <= factor && factor <= largest)
            setting.values.append(QString::number(factor));
    }
    if (setting.values.isEmpty())
        return std::nullopt;
    // The smallest factor on offer is the default, whatever default the document states.
    setting.defaultValue = setting.values.first();
    return setting;
}

static std::optional<Setting> toggleSetting(const InputSchema &input, const QString &field, const QString &label)
{
    const QJsonObject property = input.property(field);
    // The boolean may be one variant among others, as in a field that also takes null.
    if (!anyVariant(property, [](const QJsonObject &variant) { return hasType(variant, u"boolean"); }))
        return std::nullopt;
    Setting setting{.field = field, .label = label, .kind = Setting::Kind::toggle, .values = {"true", "false"}};
    const QJsonValue usual = property.value(u"default");
    // A default of null or none stays unset, which differs from a default of "false".
    if (usual.isBool())
        setting.defaultValue = usual.toBool() ? "true" : "false";
    return setting;
}

static std::optional<QList<Setting>> settings(const InputSchema &input)
{
    // The order here is the order of the model's settings. A candidate whose field is absent or
    // unusable is empty and drops out.
    const std::optional<Setting> candidates[] = {
        valueSetting(input, "duration", "Duration"),
        valueSetting(input, "resolution", "Resolution"),
        valueSetting(input, "quality", "Quality"),
        enlargeSetting(input),
        toggleSetting(input, "generate_audio", "Sound"),
        toggleSetting(input, "audio", "Sound"),
        toggleSetting(input, "draft", "Draft preview"),
    };
    QList<Setting> found;
    for (const auto &candidate : candidates) {
        if (candidate)
            found.append(*candidate);
    }
    // None instead of an empty list, since the stored form of a model tells the two apart.
    return found.isEmpty() ? std::nullopt : std::optional(found);
}

// What the document itself gives for required inputs that nobody fills. Refuses a model that needs more.
static std::optional<QString> defaults(const InputSchema &input, const FalModel &model)
{
    QJsonObject given;
    QStringList missing;
    for (const QString &field : input.required) {
        // Only the prompt and the image input are exempt, so `model.imageInput` must be set by
        // now. A required end image or setting without a default leads to the refusal below.
        if (field == u"prompt" || field == model.imageInput.field)
            continue;
        const QJsonValue usual = input.property(field).value(u"default");
        // A default that is null, a list or an object doesn't count. A required "steps" with the
        // default 28 gives {"steps": 28}.
        if (usual.isString() || usual.isDouble() || usual.isBool())
            given.insert(field, usual);
        else
            missing.append(field);
    }
    if (!missing.isEmpty()) {
        // A set has no fixed order; sorting keeps the message the same from run to run.
        missing.sort();
        throw PeloraError(u"%1 needs inputs Pelora cannot supply yet: %2."_s.arg(model.name, missing.join(u", ")));
    }
    // In this mode the result would come as a "data:" address, which can't be downloaded.
    if (input.property("sync_mode").value(u"default").toBool())
        given.insert(u"sync_mode", false);
    return given.isEmpty() ? std::nullopt : std::optional(QString::fromUtf8(jsonText(given)));
}

FalModel FalSchema::model(
    const QString &id, const QString &name, const QString &category, const QString &summary, const QJsonObject &openAPI)
{
    const QJsonValue paths = openAPI.value(u"paths");
    const QJsonValue schemas = openAPI.value(u"components").toObject().value(u"schemas");
    const QJsonValue request =
        schemaAt({"/" + id, "post", "requestBody", "content", "application/json", "schema"}, paths, schemas.toObject());
    // The output is described under the path that fetches a request's result. "{request_id}" is
    // part of the key as written and isn't filled in.
    const QJsonValue reply =
        schemaAt({"/" + id + "/requests/{request_id}", "get", "responses", "200", "content", "application/json", "schema"}, paths,
            schemas.toObject());
    // This also catches a request that wasn't found, as it has no "properties". Those of the reply
    // aren't checked, because only their names are used.
    if (!holdsOnlyObjects(schemas) || !holdsOnlyObjects(request[u"properties"]) || !reply.isObject())
        throw PeloraError(u"The model provider has not published usable settings for %1."_s.arg(name));

    const auto output = outputType(reply[u"properties"].toObject());
    if (!output)
        throw PeloraError(u"%1 does not return an image or a video."_s.arg(name));

    const InputSchema input = inputSchema(request.toObject());
    // What isn't set below keeps its initial value: the flags for a clip, a sound or a dialogue,
    // the billing and the extra texts stay absent.
    FalModel model{.id = id, .name = name, .category = category, .summary = summary, .output = *output};
    model.hasPrompt = input.has("prompt");
    // Set in either case, since an absent flag would be read as true.
    model.promptRequired = needsPrompt(input);
    model.settings = settings(input);
    model.endImageField = input.firstOf({"end_image_url", "tail_image_url", "last_frame_url", "end_frame_url"});
    model.maxCount = maxCount(input);
    model.sizing = sizing(input);
    model.hasSeed = input.has("seed");
    // Only a listed "png" counts; a format field of free text leaves this false.
    model.pngOutput = enumValues(input.property("output_format")).contains("png");
    // Has to stand before the next two calls: one looks up the limit of this field, the other
    // exempts it from the inputs that need a default.
    model.imageInput = imageInput(input);
    model.maxReferences = mostReferences(input, model.imageInput);
    model.defaultsJSON = defaults(input, model);
    const QStringList &angles = FalModel::cameraFields();
    // All angles must be there; with only some of them the flag stays absent.
    if (std::all_of(angles.begin(), angles.end(), [&](const QString &field) { return input.has(field); }))
        model.camera = true;
    return model;
}
