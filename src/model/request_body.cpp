/*
 * Builds the JSON body that a model gets for one generation. FalModel::body starts from the
 * model's own defaults and passes one object through a row of small steps, each of which reads the
 * model's description and the user's inputs and adds or replaces fields. The steps share nothing
 * but that object, and some read what earlier ones wrote, so they can't be moved freely. A request
 * that the model couldn't take ends in a PeloraError whose text is written for the user.
 */
#include "model/audio_voice.h"
#include "model/built_in_models.h"
#include "model/fal_model.h"
#include "model/image_format.h"

#include <QRegularExpression>

#include <algorithm>

using Inputs = FalModel::Inputs;
using Setting = FalModel::Setting;

static QString promptKey(const FalModel &model)
{
    return model.promptField.value_or(u"prompt"_s);
}

static QString trimmedOption(const Inputs &inputs, const QString &field)
{
    return inputs.options.value(field).trimmed();
}

// Defaults that are absent or can't be read as an object count as an empty object, so the later
// steps can write in either case.
static QJsonObject defaultBody(const FalModel &model)
{
    const QByteArray text = model.defaultsJSON.value_or(QString()).toUtf8();
    return decodeJsonIfValid<QJsonObject>(text).value_or(QJsonObject());
}

static void addPrompt(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    // An empty prompt is dropped only where the model says that it can do without one. Elsewhere
    // it is sent as an empty string, and replaces a default prompt.
    const bool leftOut = inputs.prompt.isEmpty() && model.promptRequired == false;
    if (model.hasPrompt && !leftOut)
        body.insert(promptKey(model), inputs.prompt);
}

// Options are kept as text, and this gives them the JSON type of their setting. A toggle is true
// for exactly "true" and false for anything else.
static QJsonValue sentValue(Setting::Kind kind, const QString &value)
{
    if (kind == Setting::Kind::toggle)
        return value == u"true";
    if (kind == Setting::Kind::number) {
        // Whole numbers are tried first, because an integer keeps large values exact where a
        // double would round them. Text that is no number at all falls through and is sent as
        // text.
        if (const auto whole = wholeNumber(value))
            return *whole;
        if (const auto decimal = decimalNumber(value))
            return *decimal;
    }
    return value;
}

// A field with one dot names a member of a group: "a.b" with 5 becomes {"a": {"b": 5}}. With no
// dot, or with more than one, the field is used as the key just as it stands.
static void place(QJsonObject &body, const QString &field, const QJsonValue &value)
{
    const QStringList parts = field.split(u'.', Qt::SkipEmptyParts);
    if (parts.size() != 2) {
        body.insert(field, value);
        return;
    }
    // The group is a copy, so it has to be put back after the change. Taking the present one first
    // keeps members that the defaults or an earlier setting put there.
    QJsonObject group = body.value(parts[0]).toObject();
    group.insert(parts[1], value);
    body.insert(parts[0], group);
}

// The user's value for a setting, unless the model doesn't take it.
static std::optional<QString> chosenValue(const Setting &setting, const Inputs &inputs)
{
    const auto option = inputs.options.find(setting.field);
    // A value that the setting doesn't allow, perhaps chosen for another model, is passed over
    // without an error, and the model's default stays in the body.
    if (option == inputs.options.end() || !setting.allows(*option))
        return std::nullopt;
    return *option;
}

static void addSettings(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    for (const Setting &setting : model.settingList()) {
        const auto value = chosenValue(setting, inputs);
        // A setting with onlyWith counts only while that other option holds more than blanks.
        // Otherwise it is left out here, and addVocalsToPrompt may put it into words.
        const bool applies = !setting.onlyWith || !trimmedOption(inputs, *setting.onlyWith).isEmpty();
        if (value && applies)
            place(body, setting.field, sentValue(setting.kind, *value));
    }
}

// Blank text counts as missing: it is an error for a required field and is left out for others.
// Text over the limit is cut, not refused.
static void addTexts(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    for (const FalModel::TextInput &text : model.textList()) {
        const QString value = trimmedOption(inputs, text.field);
        if (!value.isEmpty())
            body.insert(text.field, firstCharacters(value, text.limit));
        else if (text.required)
            throw PeloraError(u"%1 needs %2."_s.arg(model.name, text.label.toLower()));
    }
}

// A track of just a minute may come out a little longer, and be charged as two.
static void keepWithinMinute(QJsonObject &body, const FalModel &model)
{
    const QString key = u"music_length_ms"_s;
    // A missing length reads as 0 and is left alone. 120000 becomes 119000, while 90000 stays, as
    // it is no full number of minutes.
    const qint64 length = body.value(key).toInteger();
    if (model.billedPerMinute == true && length > 0 && length % 60'000 == 0)
        body.insert(key, length - 1000);
}

// This model scores all of a clip unless it is told a length, and refuses one that is longer than the clip, as a rounded one is.
static void leaveLengthToClip(QJsonObject &body, const FalModel &model)
{
    const QString key = u"duration"_s;
    // Only a length that reaches the top of the model's range is sent. longestSound stays one
    // second below that for a shorter clip, so such a request loses its duration here. This must
    // come after addSettings, which writes the field.
    if (model.id == builtIn().clipMusic.id && body.value(key).toInteger() < model.clipRange().upper)
        body.remove(key);
}

// Looks for whole words, so "male" isn't found in "female". The word is escaped because it comes
// from a setting's value and could hold characters that mean something in a pattern.
static bool hasWord(const QString &text, const QString &word)
{
    const QRegularExpression pattern("\\b" + QRegularExpression::escape(word) + "\\b",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return text.contains(pattern);
}

// A singer chosen for a song without lyrics can only be asked for in words.
static void addVocalsToPrompt(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    for (const Setting &setting : model.settingList()) {
        const auto singer = chosenValue(setting, inputs);
        // A field that is already in the body needs no words, so this has to run after
        // addSettings.
        if (!setting.onlyWith || !singer || body.contains(setting.field))
            continue;
        // The prompt is read from the body on each turn, so that a second setting adds to the
        // first one's words. "slow ballad" with "Female" becomes "slow ballad, Female vocals"; a
        // prompt that already says "female" stays as it is.
        const QJsonValue prompt = body.value(promptKey(model));
        if (prompt.isString() && !hasWord(prompt.toString(), *singer))
            body.insert(promptKey(model), u"%1, %2 vocals"_s.arg(prompt.toString(), *singer));
    }
}

// Ignores case in what was typed, but returns the voice as the list spells it, since that goes to
// the model. Empty when there is no such voice.
static QString voiceNamed(const QString &name)
{
    const QList<AudioVoice> &voices = AudioVoice::eleven();
    const auto found = std::find_if(
        voices.begin(), voices.end(), [&](const AudioVoice &voice) { return voice.id.compare(name, Qt::CaseInsensitive) == 0; });
    return found == voices.end() ? QString() : found->id;
}

static PeloraError unknownSpeaker()
{
    QStringList names;
    for (const AudioVoice &voice : AudioVoice::eleven())
        names.append(voice.id);
    return PeloraError(u"Start each line with a voice's name and a colon, such as \"Aria: Hello there.\" "
                       "The voices are %1."_s.arg(names.join(u", ")));
}

// A script with a line per speaker, as a dialogue model takes it. Lines without a speaker go on with the last one's text.
static QJsonArray scriptLines(const QString &script)
{
    QList<std::pair<QString, QString>> lines; // voice and text
    static const QRegularExpression lineBreak(u"\\R"_s);
    for (const QString &each : script.split(lineBreak)) {
        const QString line = each.trimmed();
        const qsizetype colon = line.indexOf(u':');
        // Only a known voice before the first colon makes a speaker. In "Listen: it is late" the
        // colon belongs to the text, and the whole line is kept.
        const QString voice = colon < 0 ? QString() : voiceNamed(line.left(colon).trimmed());
        const QString text = voice.isEmpty() ? line : line.mid(colon + 1).trimmed();
        // Blank lines, and a voice with nothing after its colon, add no entry.
        if (text.isEmpty())
            continue;
        // "Aria: Hello." followed by "Are you there?" gives one entry with the text "Hello. Are
        // you there?". Text before the first speaker has no entry to join, so it is refused.
        if (!voice.isEmpty())
            lines.append({voice, text});
        else if (!lines.isEmpty())
            lines.last().second += u' ' + text;
        else
            throw unknownSpeaker();
    }
    // Reached without entries only if no line had any text, as other text would have made an entry
    // or thrown.
    if (lines.isEmpty())
        throw PeloraError(u"Write the scene, a line per speaker, such as \"Aria: Hello there.\""_s);

    QJsonArray entries;
    for (const auto &[voice, text] : lines)
        entries.append(QJsonObject{{u"voice"_s, voice}, {u"text"_s, text}});
    return entries;
}

static void turnPromptIntoScript(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    if (model.dialogue != true)
        return;
    // The script takes the place of the prompt that addPrompt wrote, so this must run after it. It
    // is made from the user's input, not from the body.
    body.remove(u"prompt"_s);
    body.insert(u"inputs"_s, scriptLines(inputs.prompt));
}

static void addCamera(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    if (model.camera != true)
        return;
    // A camera field without a readable number is skipped, which leaves any default for it.
    for (const QString &field : FalModel::cameraFields()) {
        if (const auto number = decimalNumber(inputs.options.value(field)))
            body.insert(field, *number);
    }
}

static void addEndFrame(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    if (!inputs.endImageURL)
        return;
    // Refused rather than dropped, or the user would get a clip that doesn't end as asked.
    if (!model.endImageField)
        throw PeloraError(u"%1 does not accept an end frame."_s.arg(model.name));
    body.insert(*model.endImageField, *inputs.endImageURL);
}

static void addCount(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    if (inputs.count > model.maxCount) {
        const QString outputs = model.maxCount == 1 ? u"output"_s : u"outputs"_s;
        throw PeloraError(u"%1 returns at most %2 %3 per request."_s.arg(model.name, QString::number(model.maxCount), outputs));
    }
    // A model that makes one output per request isn't told a count at all.
    if (model.maxCount >= 2)
        body.insert(u"num_images"_s, inputs.count);
}

// "1024x768" becomes a width of 1024 and a height of 768. Parts that aren't whole numbers are
// skipped, so "auto" leaves none and is refused.
static QJsonObject dimensions(const QString &size)
{
    QList<qint64> numbers;
    for (const QString &part : size.split(u'x', Qt::SkipEmptyParts)) {
        if (const auto number = wholeNumber(part))
            numbers.append(*number);
    }
    if (numbers.size() != 2)
        throw PeloraError(u"Unsupported image size."_s);
    return {{u"width"_s, numbers[0]}, {u"height"_s, numbers[1]}};
}

// Picks one of the ratios that the model lists. A clip made from an image takes the automatic
// ratio first if its shape is to be kept; otherwise the ratio of the user's size wins, and the
// automatic one is the fallback. It throws if neither is listed.
static QString aspect(const FalModel &model, const Inputs &inputs)
{
    const QStringList &values = model.sizing.values;
    const auto automatic = std::find_if(
        values.begin(), values.end(), [](const QString &value) { return FalModel::automaticRatios().contains(value); });
    const bool keepsShape = inputs.keepImageShape && model.output == MediaType::video && !inputs.imageURLs.isEmpty();
    if (keepsShape && automatic != values.end())
        return *automatic;
    const ImageFormat *format = ImageFormat::find(inputs.size);
    if (format && values.contains(format->ratio))
        return format->ratio;
    if (automatic != values.end())
        return *automatic;
    throw PeloraError(u"%1 supports these ratios: %2."_s.arg(model.name, values.join(u", ")));
}

static void addSize(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    const FalModel::Sizing &sizing = model.sizing;
    switch (sizing.kind) {
    case FalModel::Sizing::Kind::none:
        break;
    case FalModel::Sizing::Kind::dimensions:
        body.insert(sizing.field, dimensions(inputs.size));
        break;
    case FalModel::Sizing::Kind::aspect:
        body.insert(sizing.field, aspect(model, inputs));
        break;
    case FalModel::Sizing::Kind::sizes:
        // Tries the user's size and then "auto". If the model lists neither, nothing is written
        // and its default holds. The inner break leaves only this loop.
        for (const QString &size : {inputs.size, u"auto"_s}) {
            if (sizing.values.contains(size)) {
                body.insert(sizing.field, size);
                break;
            }
        }
        break;
    }
}

// Puts the images where the model expects them: one as a plain string, a list as an array even if
// it holds a single image. Too many images, or none where one is required, is an error, so that no
// image is silently left out.
static void addInputMedia(QJsonObject &body, const FalModel &model, const Inputs &inputs)
{
    const FalModel::ImageInput &input = model.imageInput;
    const QStringList &urls = inputs.imageURLs;
    const auto refuse = [&](const QString &reason) { throw PeloraError(model.name + u' ' + reason); };
    switch (input.kind) {
    case FalModel::ImageInput::Kind::none:
        if (!urls.isEmpty())
            refuse(u"does not accept reference images."_s);
        break;
    case FalModel::ImageInput::Kind::single:
        if (urls.size() > 1)
            refuse(u"accepts one input image."_s);
        if (!urls.isEmpty())
            body.insert(input.field, urls.first());
        else if (input.required)
            refuse(u"needs an input image."_s);
        break;
    case FalModel::ImageInput::Kind::list:
        if (!urls.isEmpty())
            body.insert(input.field, QJsonArray::fromStringList(urls));
        else if (input.required)
            refuse(u"needs at least one input image."_s);
        break;
    }
}

// The order matters: a later step replaces what an earlier one wrote, and the first refusal is the one that is shown.
QJsonObject FalModel::body(const Inputs &inputs) const
{
    QJsonObject body = defaultBody(*this);
    addPrompt(body, *this, inputs);
    addSettings(body, *this, inputs);
    addTexts(body, *this, inputs);
    keepWithinMinute(body, *this);
    leaveLengthToClip(body, *this);
    addVocalsToPrompt(body, *this, inputs);
    turnPromptIntoScript(body, *this, inputs);
    addCamera(body, *this, inputs);
    addEndFrame(body, *this, inputs);
    addCount(body, *this, inputs);
    addSize(body, *this, inputs);
    // A seed for a model that takes none is left out without an error.
    if (hasSeed && inputs.seed)
        body.insert(u"seed"_s, *inputs.seed);
    // Comes after the settings, so it replaces an output format that they or the defaults gave.
    if (pngOutput)
        body.insert(u"output_format"_s, u"png"_s);
    addInputMedia(body, *this, inputs);
    return body;
}
