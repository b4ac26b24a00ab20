#include "providers/fal_pricing.h"

#include "base/settings.h"

#include <QPointer>

#include <cmath>

static const auto pricesKey = u"falPrices"_s;

FalPricing::FalPricing(Settings &settings, std::function<Date()> now, QObject *parent)
    : QObject(parent)
    , m_settings(settings)
    , m_now(std::move(now))
    , m_prices(settings.get<QMap<QString, ModelPrice>>(pricesKey).value_or(QMap<QString, ModelPrice>()))
{
}

QCoro::Task<> FalPricing::refresh(QStringList ids, QString key, ProviderSession session)
{
    constexpr double day = 86'400;
    constexpr qsizetype mostAtOnce = 50; // the provider refuses more
    ids.removeIf([this](const QString &id) { return m_asked.contains(id) && m_now() - m_asked.value(id) <= day; });
    if (key.isEmpty())
        co_return;
    const QPointer<FalPricing> self(this);
    for (qsizetype first = 0; first < ids.size(); first += mostAtOnce) {
        const QStringList asked = ids.mid(first, mostAtOnce);
        QList<std::pair<QString, QString>> query;
        for (const QString &id : asked)
            query.append({u"endpoint_id"_s, id});
        HttpRequest request{.url = ProviderHTTP::address(session.hosts.api, u"/v1/models/pricing"_s, query)};
        try {
            request = ProviderHTTP::withKey(request, key, session.hosts);
            const QJsonObject reply = co_await ProviderHTTP::sendForObject(request, session);
            if (!self)
                co_return;
            learn(reply);
        } catch (const std::exception &) {
            co_return; // asked again next time
        }
        for (const QString &id : asked)
            m_asked.insert(id, m_now());
    }
}

void FalPricing::learn(const QJsonObject &reply)
{
    QMap<QString, ModelPrice> prices = m_prices;
    for (const QJsonValue &entry : reply[u"prices"].toArray()) {
        const QJsonValue id = entry[u"endpoint_id"];
        const QJsonValue unit = entry[u"unit"];
        const QJsonValue unitPrice = entry[u"unit_price"];
        const bool inDollars = entry[u"currency"].toString(u"USD"_s) == u"USD";
        if (id.isString() && unit.isString() && unitPrice.isDouble() && inDollars)
            prices.insert(id.toString(), {unitPrice.toDouble(), unit.toString()});
    }
    if (prices == m_prices)
        return;
    m_prices = prices;
    m_settings.set(pricesKey, prices);
    Q_EMIT changed();
}

std::optional<ModelPrice> FalPricing::price(const QString &id) const
{
    const auto found = m_prices.constFind(id);
    return found == m_prices.cend() ? std::nullopt : std::optional(*found);
}

static std::optional<double> megapixels(const QString &size)
{
    QList<double> sides;
    for (const QString &part : size.split(u'x', Qt::SkipEmptyParts)) {
        if (const auto side = decimalNumber(part))
            sides.append(*side);
    }
    return sides.size() == 2 ? std::optional(std::max(1.0, std::ceil(sides[0] * sides[1] / 1e6))) : std::nullopt;
}

// Of "10", "10s" or "10 seconds".
static std::optional<double> leadingNumber(const QString &text)
{
    const auto end = std::find_if_not(text.begin(), text.end(), [](QChar c) { return c.isNumber() || c == u'.'; });
    return decimalNumber(QStringView(text.begin(), end));
}

// How many of the provider's units a request is billed for. None is better than a wrong number, which would be recorded as spent.
static std::optional<double> units(const ModelPrice &price, const GenerationRequest &request, const FalModel &model)
{
    const QString unit = price.unit.toLower();
    const bool isPlaceholder = unit.contains(u"unit") && price.unitPrice == 1; // the model itself counts out dollars
    const bool countsEveryFrame = unit.contains(u"megapixel") && model.output == MediaType::video;
    const bool countsMachineTime = unit.contains(u"compute") && unit.contains(u"second");
    if (isPlaceholder || countsEveryFrame || countsMachineTime)
        return std::nullopt;

    const double count = double(std::max<qint64>(request.count, 1));
    if (unit.contains(u"megapixel")) {
        const auto each = megapixels(request.size);
        return each ? std::optional(*each * count) : std::nullopt;
    }
    if (unit.contains(u"second")) {
        const QString field = u"duration"_s;
        const FalModel::Setting *setting = model.setting(field);
        const QString usual = setting ? setting->defaultValue.value_or(QString()) : QString();
        const auto seconds = leadingNumber(request.options ? request.options->value(field, usual) : usual);
        return seconds ? std::optional(*seconds / leadingNumber(unit).value_or(1)) : std::nullopt;
    }
    const QStringList whole{"image", "video", "request", "generation", "call", "unit"};
    const bool known = std::any_of(whole.begin(), whole.end(), [&](const QString &word) { return unit.contains(word); });
    return known ? std::optional(count) : std::nullopt;
}

std::optional<double> FalPricing::estimate(const GenerationRequest &request, const FalModel &model) const
{
    const auto known = price(model.id);
    const auto billed = known ? units(*known, request, model) : std::nullopt;
    const double cost = billed ? known->unitPrice * *billed : NAN;
    return std::isfinite(cost) ? std::optional(cost) : std::nullopt;
}
