/*
 * Turns a generation request into labelled lines: model and payer first, then ratio, count, the
 * model's settings and the seed. The catalog's description of the model gives the labels and the
 * order of the settings. For a model that the catalog doesn't have, labels are made from the field
 * names and the settings follow in alphabetical order.
 */
#include "inspector/request_facts.h"

#include "base/text.h"
#include "model/audio_voice.h"
#include "model/image_format.h"
#include "model/sound_request.h"
#include "model/spend.h"
#include "providers/fal_catalog.h"

#include <algorithm>

static QString payer(ProviderID provider)
{
    const QString name = rawText(provider);
    return provider == ProviderID::openAI ? name : Spend::payer(name);
}

// The settings and texts of a model, by field and label, in the order in which it lists them.
static QList<std::pair<QString, QString>> fieldsOf(const std::optional<FalModel> &model)
{
    // Settings come before texts, and settings() sorts by this order.
    QList<std::pair<QString, QString>> fields;
    if (model) {
        for (const FalModel::Setting &setting : model->settingList())
            fields.append({setting.field, setting.label});
        for (const FalModel::TextInput &text : model->textList())
            fields.append({text.field, text.label});
    }
    return fields;
}

// A field that no model explains: "guidance_scale" is read as "Guidance Scale".
static QString labelOf(const QString &field)
{
    if (field == u"duration")
        return u"Length"_s;
    return capitalizedWords(field.toLower().replace(u'_', u' '));
}

// The checks go from the special to the general, and the first that fits decides. A voice is shown
// by its name, or by its id if it has none. "1500" in a field that ends in "_ms" becomes "1.5 s",
// and "10" in "duration" becomes "10 s", while a word such as "auto" stays as it is.
static QString valueOf(const QString &field, const QString &value, const std::optional<FalModel> &model)
{
    if (model && AudioVoice::field(*model) == field) {
        const QList<AudioVoice> voices = AudioVoice::offered(*model);
        const auto voice = std::ranges::find(voices, value, &AudioVoice::id);
        return voice == voices.end() ? value : voice->name.value_or(voice->id);
    }
    // Tried for any field, so a value that is a key in the language names is shown as that
    // language wherever it stands.
    if (const auto language = AudioVoice::languageNames().constFind(value); language != AudioVoice::languageNames().cend())
        return *language;
    if (value == u"true")
        return u"Yes"_s;
    if (value == u"false")
        return u"No"_s;
    const std::optional<double> number = decimalNumber(value);
    if (number && field.endsWith(u"_ms"))
        return QString::asprintf("%g s", *number / 1000);
    const bool seconds = field == u"duration" || field == u"seconds_total" || field == u"duration_seconds"
        || field.endsWith(u"_duration") || field.startsWith(u"extend_seconds");
    return number && seconds ? value + u" s"_s : value;
}

// At which end an extended sound got longer: the model calls both lengths the same.
static QString extensionLabel(const QString &field, const FalModel &model)
{
    // An empty result means that the field doesn't extend the sound; settings() then uses the
    // ordinary label.
    for (const bool atStart : {true, false}) {
        const FalModel::Setting *setting = extensionSetting(model, atStart);
        if (setting && setting->field == field)
            return atStart ? u"Added before"_s : u"Added after"_s;
    }
    return {};
}

static QList<DetailLine> settings(const GenerationRequest &request, const std::optional<FalModel> &model)
{
    const auto fields = fieldsOf(model);
    // A field that the model doesn't list gets the place after the last one, which is
    // fields.size(). It therefore sorts to the end, and the test for a known label below relies on
    // the same number.
    const auto place = [&](const QString &field) {
        return std::ranges::find(fields, field, &std::pair<QString, QString>::first) - fields.begin();
    };
    const QMap<QString, QString> options = request.options.value_or(QMap<QString, QString>());
    QStringList keys = options.keys();
    // The keys come from the map in alphabetical order, and a stable sort keeps that order among
    // unlisted fields. If the model lists "b" and then "a", the options a, b, x and y come out as
    // b, a, x, y.
    std::ranges::stable_sort(keys, {}, place);
    QList<DetailLine> lines;
    for (const QString &key : keys) {
        const qsizetype known = place(key);
        const QString extension = model ? extensionLabel(key, *model) : QString();
        // An extension of 0 adds nothing at that end and gets no line. A value that isn't a number
        // doesn't equal 0, so it is still shown.
        if (!extension.isEmpty() && decimalNumber(options[key]) == 0)
            continue;
        const QString label = known < fields.size() ? fields[known].second : labelOf(key);
        lines.append({extension.isEmpty() ? label : extension, valueOf(key, options[key], model), {}});
    }
    return lines;
}

QList<DetailLine> requestFacts(const GenerationRequest &request, const FalCatalog &catalog)
{
    const std::optional<FalModel> model = catalog.model(request.model);
    // A model that isn't in the catalog counts as no sound, so its request gets a ratio and speaks
    // of outputs.
    const bool sound = model && model->output == MediaType::audio;
    QList<DetailLine> facts{
        {u"Model"_s, catalog.displayName(request.model), request.model}, {u"Paid with"_s, payer(request.provider), {}}};
    if (!sound) {
        // A size without a known format is shown just as it was requested.
        const ImageFormat *format = ImageFormat::find(request.size);
        facts.append({u"Ratio"_s, format ? format->name + u" · "_s + format->ratio : request.size, {}});
    }
    // A single result goes without saying, so the line appears from 2 on.
    if (request.count > 1)
        facts.append({sound ? u"Takes"_s : u"Outputs"_s, QString::number(request.count), {}});
    facts.append(settings(request, model));
    if (request.seed)
        facts.append({u"Seed"_s, QString::number(*request.seed), {}});
    return facts;
}
