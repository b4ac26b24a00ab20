/*
 * Makes requests for sounds and for work on existing ones, and fits the length asked for to what
 * each model can make. A request for a clip is first checked by unsuitableLength; then
 * lengthOptions turns the clip's length into the field that the model knows. The last functions
 * read from a request or a model how a clip or sound is to be extended, at its start or its end.
 */
#include "model/sound_request.h"

#include "base/text.h"
#include "model/built_in_models.h"

#include <algorithm>
#include <cmath>

// Always sets the options, even to an empty map; soundRequest relies on that when it inserts into
// them.
static GenerationRequest plainRequest(const FalModel &model, const QString &prompt, const QMap<QString, QString> &options)
{
    return {
        .provider = ProviderID::credits, .model = model.id, .prompt = prompt.trimmed(), .options = options, .plainPrompt = true};
}

GenerationRequest soundToolRequest(
    const FalModel &tool, const QUuid &soundID, const QString &prompt, const QMap<QString, QString> &options)
{
    GenerationRequest request = plainRequest(tool, prompt, options);
    request.referenceIDs = {soundID};
    request.relationship = RelationshipType::editedFrom;
    return request;
}

GenerationRequest soundRequest(const QUuid &clipID, const FalModel &model, const QString &description, double clipLength,
    const QMap<QString, QString> &options)
{
    if (unsuitableLength(clipLength, model)) {
        const WholeRange taken = model.clipRange();
        throw PeloraError(u"%1 makes sound for a clip of %2 to %3 seconds."_s.arg(model.name).arg(taken.lower).arg(taken.upper));
    }
    GenerationRequest request = plainRequest(model, description, options);
    // Inserted last, so the length worked out from the clip replaces one in the given options.
    request.options->insert(lengthOptions(clipLength, model));
    // Only a model that takes video is sent the clip. The clip is noted in layUnder either way, so
    // the sound can be laid under it.
    if (model.videoInput == true)
        request.referenceIDs = {clipID};
    request.relationship = RelationshipType::generatedFrom;
    request.layUnder = clipID;
    return request;
}

static qint64 longestSound(const FalModel &model, double length)
{
    const BuiltInModels &known = builtIn();
    // Asked for its longest, this model takes it literally, and refuses a clip that falls short of it.
    if (model == known.clipMusic && length < double(model.clipRange().upper))
        return model.clipRange().upper - 1;
    if (known.clipModels.contains(model) || known.clipMusicModels.contains(model))
        return model.clipRange().upper;
    std::optional<qint64> longest;
    if (const FalModel::Setting *duration = model.setting(u"duration"_s)) {
        // Values that aren't whole numbers give none, which compares as less than any number and
        // so never wins. Without any usable value the limit is 10 seconds.
        for (const QString &value : duration->values)
            longest = std::max(longest, wholeNumber(value));
    }
    return longest.value_or(10);
}

// Rounds up so that the sound covers the clip: 7.2 seconds asks for 8, if the model can make that
// much. The least is 1.
qint64 soundSeconds(double length, const FalModel &model)
{
    return std::min(std::max(qint64(std::ceil(length)), qint64(1)), longestSound(model, length));
}

QMap<QString, QString> lengthOptions(double length, const FalModel &model)
{
    const qint64 seconds = soundSeconds(length, model);
    // This field counts milliseconds, and at least 10 seconds are asked for: a clip of 4.2 seconds
    // gives 10000.
    if (model.setting(u"music_length_ms"_s))
        return {{u"music_length_ms"_s, QString::number(std::max<qint64>(seconds, 10) * 1000)}};
    return {{u"duration"_s, QString::number(seconds)}};
}

// Returns the length that doesn't fit, in whole seconds, or none if the clip suits the model. With
// a range of 3 to 30, a clip of 2.4 seconds gives 2 and one of 30.2 gives 31.
std::optional<qint64> unsuitableLength(double clipLength, const FalModel &model)
{
    // A model that can be asked for a length makes what it can of any clip.
    if (!model.makesWholeClip())
        return std::nullopt;
    const WholeRange taken = model.clipRange();
    const double length = std::max(clipLength, 1.0);
    if (length < double(taken.lower)) // rounded up, it would seem long enough, and the model would refuse it
        return qint64(length);
    const auto seconds = qint64(std::ceil(length));
    return seconds > taken.upper ? std::optional(seconds) : std::nullopt;
}

std::optional<QString> promptTooLong(const QString &prompt, const FalModel &model)
{
    if (!model.promptLimit || characterCount(prompt) <= *model.promptLimit)
        return std::nullopt;
    return u"%1 takes up to %2 characters. Shorten the text, or make it in parts."_s.arg(model.name, grouped(*model.promptLimit));
}

static const QStringList &extensionFields(bool atStart)
{
    static const QStringList before{u"extend_seconds_before"_s, u"extend_before_duration"_s};
    static const QStringList after{u"extend_seconds_after"_s, u"append_duration"_s, u"extend_after_duration"_s};
    return atStart ? before : after;
}

// Looks at the start before the end, and for each takes the first field that holds a number. A 0
// means no extension there, so "0" before and "5" after gives 5 seconds at the end.
std::optional<ExtensionStep> extensionStep(const GenerationRequest &request)
{
    const QMap<QString, QString> options = request.options.value_or(QMap<QString, QString>());
    for (const bool atStart : {true, false}) {
        std::optional<double> seconds;
        for (const QString &field : extensionFields(atStart))
            seconds = seconds ? seconds : decimalNumber(options.value(field));
        if (seconds > 0)
            return ExtensionStep{*seconds, atStart};
    }
    return std::nullopt;
}

// The pointer leads into the model's own list and is null if the model can't extend on that side.
const FalModel::Setting *extensionSetting(const FalModel &model, bool atStart)
{
    const auto isMeant = [&](const FalModel::Setting &setting) { return extensionFields(atStart).contains(setting.field); };
    const auto found = std::ranges::find_if(model.settingList(), isMeant);
    return found == model.settingList().end() ? nullptr : &*found;
}
