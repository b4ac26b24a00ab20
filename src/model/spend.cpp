#include "model/spend.h"

#include "base/json.h"
#include "model/request.h"

#include <QJsonDocument>
#include <QLocale>

#include <cmath>

static QString withUnit(const QString &number, bool one)
{
    return number + (one ? u" credit"_s : u" credits"_s);
}

// Nothing that costs something seems to be free.
static QString rounded(double amount, int decimals, const QString &currency)
{
    const QString number = QString::number(amount, 'f', decimals);
    if (amount > 0 && number.toDouble() == 0)
        return u"< "_s + currency + QString::number(std::pow(10, -decimals), 'f', decimals);
    return currency + number;
}

QString Spend::dollars(double usd, int decimals)
{
    return rounded(usd, decimals, u"$"_s);
}

QString Spend::about(double usd, int decimals)
{
    const QString amount = dollars(usd, decimals);
    return amount.startsWith(u'<') ? amount : u"≈ "_s + amount;
}

QString Spend::payer(const QString &provider)
{
    if (provider == rawText(ProviderID::fal))
        return u"My fal.ai key"_s;
    return provider == rawText(ProviderID::openAI) ? u"OpenAI key (retired)"_s : provider;
}

QString Spend::text(double usd, bool ownKeyAllowed)
{
    if (ownKeyAllowed)
        return dollars(usd, usd > 0 && usd < 0.1 ? 3 : 2);
    const double credits = usd * 100;
    const double whole = std::round(credits);
    const QString number = std::abs(credits - whole) <= 0.005 ? QLocale().toString(whole, 'f', 0) : rounded(credits, 1, {});
    return withUnit(number, number == QLatin1String("1"));
}

QString Spend::aside(double usd, bool ownKeyAllowed)
{
    return ownKeyAllowed ? u" ("_s + dollars(usd, 2) + u')' : QString();
}

QString Spend::estimate(double usd, bool ownKeyAllowed)
{
    return ownKeyAllowed ? about(usd, usd < 0.1 ? 3 : 2) : text(usd, false);
}

QString Spend::credits(double credits)
{
    return withUnit(QString::number(credits, 'f', credits == std::round(credits) ? 0 : 2), credits == 1);
}

QString Spend::price(qint64 credits)
{
    return text(double(credits) / 100, false);
}

QString Spend::cost(std::optional<double> usd, std::optional<double> credits, bool ownKeyAllowed)
{
    if (!usd)
        return u"Not recorded"_s;
    return credits ? Spend::credits(*credits) + aside(*usd, ownKeyAllowed) : estimate(*usd, ownKeyAllowed);
}

QString Spend::note(QString stored)
{
    return stored.replace(u"with 1 Pelora Credits."_s, u"with 1 Pelora Credit."_s);
}

QString Spend::details(const QString &parametersJSON, MediaType type, bool ownKeyAllowed)
{
    std::optional<QJsonObject> known = decodeJsonIfValid<QJsonObject>(parametersJSON.toUtf8());
    if (!known)
        return parametersJSON;
    if (type != MediaType::image) {
        known->remove(u"quality"_s);
        known->remove(u"output_format"_s);
    }
    if (type == MediaType::audio)
        known->remove(u"size"_s);
    if (!ownKeyAllowed) {
        known->remove(u"upstreamProvider"_s);
        const QJsonValue stored = known->take(u"cost"_s);
        if (stored.isObject()) {
            QJsonObject cost = stored.toObject();
            for (const char *dollars : {"perImageUSD", "pricingDate", "source", "basis"})
                cost.remove(QLatin1String(dollars));
            if (const QJsonValue explained = cost.value(u"note"_s); explained.isString())
                cost.insert(u"note"_s, note(explained.toString()));
            known->insert(u"cost"_s, cost);
        }
    }
    return QString::fromUtf8(QJsonDocument(*known).toJson()).trimmed();
}
