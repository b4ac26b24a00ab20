#include "model/ordered_units.h"

#include "model/fal_model.h"
#include "model/request.h"
#include "model/video_length.h"

#include <cmath>

QString orderedValue(const QString &field, const GenerationRequest &request, const FalModel *model)
{
    if (field == u"duration" && request.lengthByModel && request.lengthByModel->contains(request.model))
        return request.lengthByModel->value(request.model);
    const FalModel::Setting *setting = model ? model->setting(field) : nullptr;
    const QString usual = setting ? setting->defaultValue.value_or(QString()) : QString();
    return request.options ? request.options->value(field, usual) : usual;
}

static double inSteps(double units, qint64 step)
{
    return step > 0 ? std::ceil(units / double(step)) * double(step) : units;
}

static qint64 stepOf(const FalModel *model)
{
    return model ? model->billedEvery.value_or(0) : 0;
}

std::optional<double> orderedSeconds(const GenerationRequest &request, const FalModel *model)
{
    // A longer version of a sound is billed for all of it. Its request tells that as "duration", and besides what is added.
    std::optional<double> sum = VideoLength::leadingNumber(orderedValue(u"duration"_s, request, model));
    // Models for sound have a name of their own for the length, or one for each end of a sound that they extend.
    for (const FalModel::Setting &setting : model && !sum ? model->settingList() : QList<FalModel::Setting>()) {
        const auto length = VideoLength::leadingNumber(orderedValue(setting.field, request, model));
        if (setting.label == u"Length" && length)
            sum = sum.value_or(0) + *length / (setting.field.endsWith(u"_ms") ? 1000 : 1);
    }
    const bool byMinute = model && model->billedPerMinute == true;
    return sum ? std::optional(inSteps(*sum, byMinute ? 60 : stepOf(model))) : std::nullopt;
}

double orderedCharacters(const GenerationRequest &request, const FalModel *model)
{
    return inSteps(double(characterCount(request.prompt)), stepOf(model));
}

double orderedBytes(const GenerationRequest &request, const FalModel *model)
{
    return inSteps(double(request.prompt.toUtf8().size()), stepOf(model));
}

double orderedSamples(const FalModel &model)
{
    const auto defaults = decodeJsonIfValid<QJsonObject>(model.defaultsJSON.value_or(QString()).toUtf8());
    return std::max(1.0, defaults.value_or(QJsonObject()).value(u"num_samples").toDouble(1));
}
