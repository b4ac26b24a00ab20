/*
 * Converts parts of a model's description to and from JSON, and works out from that description
 * what the model can be asked for. Sizing and image input are stored as an object whose key names
 * the kind, and both readers go through readKind. The sizing then decides the ratios in option(),
 * the sizes in exactSizes() and the choice in reshapes(), where a model that can choose the shape
 * itself counts as having no fixed ratios. Settings are looked up by field name, and
 * sharedSettings() narrows them model by model to what several models have in common.
 */
#include "model/fal_model.h"

#include "model/built_in_models.h"
#include "model/image_format.h"

#include <QHash>

#include <algorithm>
#include <cmath>

QJsonValue JsonForm<WholeRange>::write(const WholeRange &range)
{
    return toJson(QList<qint64>{range.lower, range.upper});
}

WholeRange JsonForm<WholeRange>::read(const QJsonValue &value)
{
    const auto ends = fromJson<QList<qint64>>(value);
    // Equal ends pass, so [5, 5] is a range of one value, while [6, 5] and [5] are refused.
    json_detail::require(ends.size() == 2 && ends[0] <= ends[1]);
    return {ends[0], ends[1]};
}

// The one kind that the object names, and what stands under it. Keys that name no kind are ignored.
template<RawEnum Kind>
static std::pair<Kind, QJsonObject> readKind(const QJsonValue &value)
{
    const auto object = fromJson<QJsonObject>(value);
    std::optional<Kind> found;
    for (const QString &key : object.keys()) {
        if (const auto kind = fromRawText<Kind>(key)) {
            // A second known key would make the kind ambiguous, so it is refused, just as an
            // object without a known key is below.
            json_detail::require(!found);
            found = kind;
        }
    }
    json_detail::require(found.has_value());
    return {*found, fromJson<QJsonObject>(object.value(rawText(*found)))};
}

QJsonValue JsonForm<FalModel::Sizing>::write(const FalModel::Sizing &sizing)
{
    using Kind = FalModel::Sizing::Kind;
    // Stays empty for the kind none, but is still written, because readKind looks for an object
    // under the kind's name.
    QJsonObject content;
    if (sizing.kind != Kind::none)
        content.insert(u"field", sizing.field);
    if (sizing.kind == Kind::aspect || sizing.kind == Kind::sizes)
        content.insert(u"values", toJson(sizing.values));
    return QJsonObject{{rawText(sizing.kind), content}};
}

FalModel::Sizing JsonForm<FalModel::Sizing>::read(const QJsonValue &value)
{
    using Kind = FalModel::Sizing::Kind;
    const auto [kind, content] = readKind<Kind>(value);
    FalModel::Sizing sizing{.kind = kind};
    if (kind != Kind::none)
        sizing.field = fromJson<QString>(content.value(u"field"));
    // Must name the same kinds as write(), which stores values for these two alone.
    if (kind == Kind::aspect || kind == Kind::sizes)
        sizing.values = fromJson<QStringList>(content.value(u"values"));
    return sizing;
}

QJsonValue JsonForm<FalModel::ImageInput>::write(const FalModel::ImageInput &input)
{
    QJsonObject content;
    if (input.kind != FalModel::ImageInput::Kind::none)
        content = {{u"field"_s, input.field}, {u"required"_s, input.required}};
    return QJsonObject{{rawText(input.kind), content}};
}

FalModel::ImageInput JsonForm<FalModel::ImageInput>::read(const QJsonValue &value)
{
    using Kind = FalModel::ImageInput::Kind;
    const auto [kind, content] = readKind<Kind>(value);
    // Nothing was stored under this kind, so asking for the field would fail.
    if (kind == Kind::none)
        return {};
    return {kind, fromJson<QString>(content.value(u"field")), fromJson<bool>(content.value(u"required"))};
}

const QStringList &FalModel::automaticRatios()
{
    static const QStringList ratios{"auto", "adaptive"};
    return ratios;
}

const QStringList &FalModel::cameraFields()
{
    static const QStringList fields{"horizontal_angle", "vertical_angle", "zoom"};
    return fields;
}

bool FalModel::Setting::allows(const QString &value) const
{
    // A listed value passes even if it is no number. Others must be whole numbers in the accepted
    // range: with "5" and "10" listed and 3 to 15 accepted, "7" passes too.
    if (values.contains(value))
        return true;
    const auto number = wholeNumber(value);
    return accepts && number && accepts->contains(*number);
}

const QList<FalModel::Setting> &FalModel::settingList() const
{
    // Gives callers a list to refer to when the model has no settings; it must outlive the call.
    static const QList<Setting> none;
    return settings ? *settings : none;
}

const QList<FalModel::TextInput> &FalModel::textList() const
{
    static const QList<TextInput> none;
    return texts ? *texts : none;
}

const FalModel::Setting *FalModel::setting(const QString &field) const
{
    const QList<Setting> &list = settingList();
    const auto found = std::find_if(list.begin(), list.end(), [&](const Setting &each) { return each.field == field; });
    // Points into the model's own list, so it must not be kept after the model is gone or its
    // settings change.
    return found == list.end() ? nullptr : &*found;
}

static bool choosesShapeItself(const FalModel::Sizing &sizing)
{
    const QStringList &automatic = FalModel::automaticRatios();
    return std::any_of(
        sizing.values.begin(), sizing.values.end(), [&](const QString &value) { return automatic.contains(value); });
}

static std::optional<QStringList> ratiosOf(const FalModel::Sizing &sizing)
{
    using Kind = FalModel::Sizing::Kind;
    // Comes first because one automatic value among fixed ratios is enough to leave the shape
    // open.
    if (choosesShapeItself(sizing))
        return std::nullopt;
    if (sizing.kind == Kind::aspect)
        return sizing.values;
    if (sizing.kind != Kind::sizes)
        return std::nullopt;
    QStringList ratios;
    for (const QString &size : sizing.values) {
        // Sizes that ImageFormat doesn't know have no ratio to offer and are left out; if none is
        // known, the result is absent, not an empty list.
        if (const ImageFormat *format = ImageFormat::find(size))
            ratios.append(format->ratio);
    }
    return ratios.isEmpty() ? std::nullopt : std::optional(ratios);
}

QStringList FalModel::exactSizes() const
{
    QStringList sizes;
    // The result follows the order of ImageFormat, not that of the model's values. A model that
    // takes free dimensions gets every format.
    for (const ImageFormat &format : ImageFormat::all()) {
        const bool asRatio = sizing.kind == Sizing::Kind::aspect && sizing.values.contains(format.ratio);
        const bool asSize = sizing.kind == Sizing::Kind::sizes && sizing.values.contains(format.size);
        if (asRatio || asSize || sizing.kind == Sizing::Kind::dimensions)
            sizes.append(format.size);
    }
    return sizes;
}

ModelOption FalModel::option() const
{
    const bool takesMedia = imageInput.kind != ImageInput::Kind::none;
    // Only an explicit false counts here; a prompt that is merely not stated to be optional is
    // still needed.
    const bool mediaSuffices = promptRequired == false && imageInput.required;
    // For a list input the limit is at most 8: 3 stays 3, while 12 or no limit gives 8. A single
    // input gives 1.
    return {
        .id = id,
        .name = name,
        .supportsReferences = takesMedia,
        .mediaType = output,
        .maxCount = maxCount,
        .maxReferences = imageInput.kind == ImageInput::Kind::list ? std::min<qint64>(maxReferences.value_or(8), 8)
            : takesMedia                                           ? 1
                                                                   : 0,
        .requiresReference = imageInput.required,
        .ratios = ratiosOf(sizing),
        .needsPrompt = hasPrompt && !mediaSuffices,
        .supportsEndFrame = endImageField.has_value(),
    };
}

std::optional<QStringList> FalModel::reshapes(qint64 width, qint64 height) const
{
    // Besides leaving out models without fixed ratios, this keeps zero out of the division below.
    if (output != MediaType::video || width < 1 || height < 1 || sizing.kind != Sizing::Kind::aspect
        || choosesShapeItself(sizing))
        return std::nullopt;
    const double target = double(width) / double(height);
    const bool keeps = std::any_of(sizing.values.begin(), sizing.values.end(), [&](const QString &value) {
        const auto ratio = shapeOf(value, u':');
        // Allows a deviation of just under 4 percent, as pixel sizes are rounded: 1920 by 1088 is
        // 1.765, which still matches 16:9 at 1.778, but not 4:3 at 1.333.
        return ratio && std::abs(*ratio / target - 1) < 0.04;
    });
    // None means that no change of shape is known; otherwise the caller gets the ratios that the
    // model would force.
    return keeps ? std::nullopt : std::optional(sizing.values);
}

bool FalModel::makesWholeClip() const
{
    return !setting(u"duration"_s);
}

// The table is filled from builtIn() on the first call, so code that builds those models must not
// call this.
WholeRange FalModel::clipRange() const
{
    // These take other lengths than the ones they offer.
    static const QHash<QString, WholeRange> known{
        {builtIn().clipKling.id, {3, 20}},
        {builtIn().clipFoley.id, {1, 60}},
        {builtIn().clipSoniloEffects.id, {1, 60}},
        {builtIn().stableMusic3.id, {1, 380}},
        {builtIn().music.id, {1, 300}},
    };
    // The table goes before the duration setting, whose values would give a different range.
    if (const auto found = known.find(id); found != known.end())
        return *found;

    qint64 longest = 0;
    if (const Setting *duration = setting(u"duration"_s)) {
        // Values that are no whole number count as 0. So "auto", "5" and "10" give 1 to 10, and a
        // list without numbers falls back to 10 below.
        for (const QString &value : duration->values)
            longest = std::max(longest, wholeNumber(value).value_or(0));
    }
    return {1, longest > 0 ? longest : 10};
}

// `setting` with only what the other model offers too; none if nothing is left.
static std::optional<FalModel::Setting> shared(FalModel::Setting setting, const FalModel &other)
{
    const QList<FalModel::Setting> &others = other.settingList();
    // The same field with another kind is a different control, so it doesn't match.
    const auto same = std::find_if(others.begin(), others.end(),
        [&](const FalModel::Setting &each) { return each.field == setting.field && each.kind == setting.kind; });
    if (same == others.end())
        return std::nullopt;
    setting.values.removeIf([&](const QString &value) { return !same->values.contains(value); });
    // Models that disagree on the default leave none, so that one model's choice isn't passed off
    // as common.
    if (setting.defaultValue != same->defaultValue)
        setting.defaultValue.reset();
    return setting.values.isEmpty() ? std::nullopt : std::optional(setting);
}

QList<FalModel::Setting> FalModel::sharedSettings(const QList<FalModel> &models)
{
    if (models.isEmpty())
        return {};
    // Returned as it is, because narrowing would drop a setting that lists no values.
    if (models.size() == 1)
        return models.first().settingList();
    QList<Setting> result;
    for (std::optional<Setting> setting : models.first().settingList()) {
        // Each round narrows what the last one left and stops once nothing remains. "5", "8", "10"
        // against "5", "10" and then "10" leaves "10", in the first model's order.
        for (qsizetype i = 1; setting && i < models.size(); ++i)
            setting = shared(*setting, models[i]);
        if (setting)
            result.append(*setting);
    }
    return result;
}
