#include "billing/credit_price.h"

#include "model/fal_model.h"
#include "model/request.h"
#include "model/video_length.h"

// Rounded up, but not for the error of a double: 0.07 × 100 is 7.
static qint64 wholeCredits(double credits)
{
    return qint64(std::clamp(std::ceil(credits - 1e-9), 1.0, 1e15));
}

static QString valueOf(const QString &field, const GenerationRequest &request, const FalModel *model)
{
    if (field == u"duration" && request.lengthByModel && request.lengthByModel->contains(request.model))
        return request.lengthByModel->value(request.model);
    const FalModel::Setting *setting = model ? model->setting(field) : nullptr;
    const QString usual = setting ? setting->defaultValue.value_or(QString()) : QString();
    return request.options ? request.options->value(field, usual) : usual;
}

// Models for sound have a name of their own for the length, or one for each end of a sound that they extend.
static std::optional<double> secondsOf(const GenerationRequest &request, const FalModel *model)
{
    std::optional<double> sum;
    for (const FalModel::Setting &setting : model ? model->settingList() : QList<FalModel::Setting>()) {
        const auto length = VideoLength::leadingNumber(valueOf(setting.field, request, model));
        if (setting.label == u"Length" && length)
            sum = sum.value_or(0) + *length / (setting.field.endsWith(u"_ms") ? 1000 : 1);
    }
    return sum ? sum : VideoLength::leadingNumber(valueOf(u"duration"_s, request, model));
}

// How many seconds, characters or bytes are paid for; none when the request doesn't tell.
static std::optional<double> unitsOf(const QString &unit, const GenerationRequest &request, const FalModel *model)
{
    const std::optional<double> units = unit == u"second" ? secondsOf(request, model)
        : unit == u"byte"                                 ? double(request.prompt.toUtf8().size())
                                                          : double(characterCount(request.prompt));
    const qint64 step = !model ? 0 : model->billedPerMinute == true && unit == u"second" ? 60 : model->billedEvery.value_or(0);
    return units && step > 0 ? std::ceil(*units / double(step)) * double(step) : units;
}

QString CreditPrice::label() const
{
    const bool bySecond = per == u"second"_s && rate;
    const double base = bySecond ? *rate : double(credits);
    double cheapest = base;
    for (const auto &byValue : rates.value_or(decltype(rates)::value_type())) {
        for (const double option : byValue)
            cheapest = std::min(cheapest, option);
    }
    const QString before = upTo == true ? u"up to "_s : cheapest < base ? u"from "_s : QString();
    return before + counted(wholeCredits(cheapest), u"credit"_s) + (bySecond ? u" / s"_s : QString());
}

qint64 CreditPrice::estimate(const GenerationRequest &request, const FalModel *model) const
{
    std::optional<double> chosen; // the dearest, where several options have one
    const auto byOption = rates.value_or(decltype(rates)::value_type());
    for (auto option = byOption.begin(); option != byOption.end(); ++option) {
        if (const auto found = option->find(valueOf(option.key(), request, model)); found != option->end())
            chosen = std::max(chosen.value_or(0), *found);
    }
    const QStringList units{u"second"_s, u"character"_s, u"byte"_s};
    double each = chosen.value_or(double(credits));
    if (rate && per && units.contains(*per)) {
        const std::optional<double> paidFor = unitsOf(*per, request, model);
        each = paidFor ? chosen.value_or(*rate) * *paidFor : double(credits);
    }
    return wholeCredits(each * double(std::max<qint64>(request.count, 1)));
}
