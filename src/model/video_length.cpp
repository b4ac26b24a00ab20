#include "model/video_length.h"

#include "model/fal_model.h"
#include "model/request.h"

#include <QRegularExpression>

#include <algorithm>

std::optional<double> VideoLength::leadingNumber(const QString &value)
{
    const auto end = std::ranges::find_if(value, [](QChar each) { return !each.isDigit() && each != u'.'; });
    return decimalNumber(QStringView(value.begin(), end));
}

static std::optional<QString> entry(const std::optional<QMap<QString, QString>> &map, const QString &key)
{
    return map && map->contains(key) ? std::optional(map->value(key)) : std::nullopt;
}

QList<VideoLength::Choice> VideoLength::plan(const GenerationRequest &request, const QList<FalModel> &models, bool fixedOnly)
{
    const QString field = u"duration"_s;
    QList<Choice> choices;
    for (const FalModel &model : models) {
        const FalModel::Setting *setting = model.setting(field);
        if (model.output != MediaType::video || !setting || setting->values.isEmpty())
            continue;
        const QStringList values = fixedOnly ? fixed(setting->values) : setting->values;
        const std::optional<QString> wishes[] = {entry(request.lengthByModel, model.id), entry(request.options, field),
            setting->defaultValue, fixedOnly ? closest(5, values) : std::nullopt, values.first()};
        const auto offered = [&](const std::optional<QString> &wish) { return wish && values.contains(*wish); };
        choices.append({model.id, model.name, values, **std::ranges::find_if(wishes, offered)});
    }
    return choices;
}

QStringList VideoLength::shared(const QList<Choice> &choices)
{
    QStringList values = choices.value(0).values;
    for (const Choice &choice : choices)
        values.removeIf([&](const QString &value) { return !choice.values.contains(value); });
    return values;
}

bool VideoLength::isFixed(const QString &value)
{
    return leadingNumber(value).has_value();
}

QStringList VideoLength::fixed(const QStringList &values)
{
    QStringList kept;
    std::ranges::copy_if(values, std::back_inserter(kept), isFixed);
    return kept.isEmpty() ? values : kept;
}

std::optional<QString> VideoLength::closest(qint64 seconds, const QStringList &values)
{
    const QStringList lengths = fixed(values);
    if (!isFixed(lengths.value(0)))
        return std::nullopt;
    return std::ranges::min(lengths, {}, [&](const QString &value) { return std::abs(*leadingNumber(value) - double(seconds)); });
}

QString VideoLength::label(const QString &value)
{
    return decimalNumber(value) ? value + u" s"_s : value;
}

std::optional<qint64> VideoLength::mentioned(const QString &text)
{
    static const QRegularExpression length(uR"(\b(\d{1,3})\s*-?\s*(seconds?|secs?|s)\b)"_s,
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    const auto seconds = wholeNumber(length.match(text).captured(1));
    return seconds > 0 ? seconds : std::nullopt;
}
