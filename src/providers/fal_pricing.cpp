#include "providers/fal_pricing.h"

#include "base/settings.h"
#include "model/ordered_units.h"

#include <QCoroFuture>
#include <QPromise>

#include <cmath>

static const auto pricesKey = u"falPrices"_s;

FalPricing::FalPricing(Settings &settings, std::function<double()> now, QObject *parent)
    : QObject(parent)
    , m_settings(settings)
    , m_now(std::move(now))
    , m_prices(settings.get<QMap<QString, ModelPrice>>(pricesKey).value_or(QMap<QString, ModelPrice>()))
{
}

QCoro::Task<> FalPricing::refresh(QStringList ids, QString key, ProviderSession session)
{
    constexpr double day = 86'400;
    if (key.isEmpty())
        co_return;
    QList<QFuture<void>> running;
    for (const QString &id : std::as_const(ids)) {
        if (m_asking.contains(id))
            running.append(m_asking.value(id));
    }
    ids.removeIf([this](const QString &id) {
        return m_asking.contains(id) || (m_answered.contains(id) && m_now() - m_answered.value(id) <= day);
    });
    co_await m_whileAlive(ask(ids, key, session));
    for (const QFuture<void> &other : running)
        co_await m_whileAlive(other);
}

QCoro::Task<> FalPricing::ask(QStringList ids, QString key, ProviderSession session)
{
    constexpr qsizetype mostAtOnce = 50; // the provider refuses more
    constexpr int mostHalved = 30;       // or it would be asked very often when it knows none of the models
    QPromise<void> done;
    done.start();
    for (const QString &id : std::as_const(ids))
        m_asking.insert(id, done.future());
    const auto end = m_whileAlive.atEnd([&, this] {
        for (const QString &id : std::as_const(ids))
            m_asking.remove(id);
        done.finish();
    });
    QList<QStringList> batches;
    for (qsizetype first = 0; first < ids.size(); first += mostAtOnce)
        batches.append(ids.mid(first, mostAtOnce));
    for (int halved = 0; !batches.isEmpty();) {
        const QStringList asked = batches.takeFirst();
        QList<std::pair<QString, QString>> query;
        for (const QString &id : asked)
            query.append({u"endpoint_id"_s, id});
        HttpRequest request{.url = ProviderHTTP::address(session.hosts.api, u"/v1/models/pricing"_s, query)};
        try {
            request = ProviderHTTP::withKey(request, key, session.hosts);
            const QJsonObject reply = co_await m_whileAlive(ProviderHTTP::sendForObject(request, session));
            learn(reply);
        } catch (const ProviderError &error) {
            if (error.refusal != Refusal::Unknown)
                co_return; // asked again next time
            // It tells no price at all if it has withdrawn one of the models. The others are in the halves without that.
            if (const qsizetype half = asked.size() / 2; half > 0 && halved < mostHalved) {
                batches.append({asked.first(half), asked.sliced(half)});
                ++halved;
                continue;
            }
        } catch (const std::exception &) {
            co_return; // asked again next time
        }
        for (const QString &id : asked)
            m_answered.insert(id, m_now());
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

static double megapixels(double width, double height)
{
    return std::max(1.0, std::ceil(width * height / 1e6));
}

static std::optional<double> megapixels(const QString &size)
{
    QList<double> sides;
    for (const QString &part : size.split(u'x', Qt::SkipEmptyParts)) {
        if (const auto side = decimalNumber(part))
            sides.append(*side);
    }
    return sides.size() == 2 ? std::optional(megapixels(sides[0], sides[1])) : std::nullopt;
}

// Of "1,000 characters" 1000, and 1 without a number. None for a number that isn't written out, such as "1k".
static std::optional<double> unitSize(QString unit)
{
    unit.remove(u',');
    const auto end = std::find_if_not(unit.begin(), unit.end(), [](QChar c) { return c.isNumber() || c == u'.'; });
    if (end == unit.begin())
        return unit.contains(u"million") || unit.contains(u"thousand") ? std::nullopt : std::optional(1.0);
    const auto size = end == unit.end() || end->isSpace() ? decimalNumber(QStringView(unit.begin(), end)) : std::nullopt;
    return size > 0 ? size : std::nullopt;
}

// How many of the provider's units a request is billed for. None is better than a wrong number, which would be recorded as spent.
static std::optional<double> units(
    const ModelPrice &price, const GenerationRequest &request, const FalModel &model, const std::optional<QSize> &made)
{
    const QString unit = price.unit.toLower();
    const std::optional<double> size = unitSize(unit);
    const bool isPlaceholder = unit.contains(u"unit") && price.unitPrice == 1; // the model itself counts out dollars
    const bool countsEveryFrame = unit.contains(u"megapixel") && model.output == MediaType::video;
    const bool countsMachineTime = unit.contains(u"compute") && unit.contains(u"second");
    if (isPlaceholder || countsEveryFrame || countsMachineTime || !size)
        return std::nullopt;

    const double count = double(std::max<qint64>(request.count, 1)) * orderedSamples(model);
    if (unit.contains(u"megapixel")) {
        if (made)
            return megapixels(made->width(), made->height()) * count;
        // A model that isn't told a size makes as much as its input asks for.
        const auto each = model.sizing.kind == FalModel::Sizing::Kind::none ? std::nullopt : megapixels(request.sentSize());
        return each ? std::optional(*each * count) : std::nullopt;
    }
    if (unit.contains(u"character"))
        return orderedCharacters(request, &model) / *size;
    if (unit.contains(u"second") || unit.contains(u"minute")) {
        const auto seconds = orderedSeconds(request, &model);
        const double length = *size * (unit.contains(u"minute") ? 60 : 1);
        return seconds ? std::optional(*seconds / length * orderedSamples(model)) : std::nullopt;
    }
    const QStringList whole{"image", "video", "audio", "request", "generation", "call", "unit"};
    const bool known = std::any_of(whole.begin(), whole.end(), [&](const QString &word) { return unit.contains(word); });
    return known ? std::optional(count) : std::nullopt;
}

std::optional<double> FalPricing::estimate(
    const GenerationRequest &request, const FalModel &model, const std::optional<QSize> &made) const
{
    const auto known = price(model.id);
    const auto billed = known ? units(*known, request, model, made) : std::nullopt;
    const double cost = billed ? known->unitPrice * *billed : NAN;
    return std::isfinite(cost) ? std::optional(cost) : std::nullopt;
}
